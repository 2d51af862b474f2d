import type { RemoteMachine } from '@shared/machines';
import { fake } from '@testing/fake';
import { startLoopbackServer } from '@testing/loopback-server';
import { expect, test, vi } from 'vitest';
import { archiveServersOf } from './archive-servers';

test.each([
  ['http://localhost', 'lab'],
  ['http://127.0.0.1', 'lab'],
  ['http://localhost', null],
])("%s in the configuration of machine %o is that machine's server", async (host, id) => {
  const here = await startLoopbackServer(() => ({ status: 'ok', result: 'this computer' }));
  const there = await startLoopbackServer(() => ({ status: 'ok', result: 'lab' }));
  const url = `${host}:${new URL(here.origin).port}`;
  const remote = id ? fake<RemoteMachine>({ id }) : null;
  const ensureHttpTunnel = vi.fn(
    async () => ({ ok: true, localBaseUrl: there.origin, localPort: 1 }) as const,
  );
  const [server] = archiveServersOf({ machine: { url, apiKey: 'key' }, remote }, { ensureHttpTunnel });
  const response = await server!.look('/x');
  here.close();
  there.close();
  expect(response).toMatchObject({ result: id ?? 'this computer' });
  expect(here.received).toHaveLength(id ? 0 : 1);
  if (id) expect(ensureHttpTunnel).toHaveBeenCalledWith(remote, url, expect.anything());
});
