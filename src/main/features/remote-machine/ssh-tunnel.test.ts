import { mkdtemp, rm } from 'node:fs/promises';
import { createServer, type Server } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { openSshTunnel } from './ssh-tunnel';
import { startTestSshd, type TestSshd } from './testing/sshd';

const taken = vi.hoisted(() => ({ port: 0 }));
vi.mock('./local-port', async (original) => ({
  ...(await original<typeof import('./local-port')>()),
  findFreeLocalPort: async () => taken.port,
}));

let home: string;
let sshd: TestSshd;
let stranger: Server;
beforeAll(async () => {
  home = await mkdtemp(join(tmpdir(), 'ssh-tunnel-'));
  // The machine listens on a port that is found in the same way.
  const { findFreeLocalPort } = await vi.importActual<typeof import('./local-port')>('./local-port');
  taken.port = await findFreeLocalPort();
  sshd = await startTestSshd({ home });
  for (const [name, value] of Object.entries(sshd.env)) vi.stubEnv(name, value);
  taken.port = await findFreeLocalPort();
  stranger = createServer((socket) => socket.end()).listen(taken.port, '127.0.0.1');
});
afterAll(async () => {
  stranger?.close();
  await sshd?.close();
  await rm(home, { recursive: true, force: true });
});

test('a program that took the port before ssh did never passes for the tunnel', async () => {
  const remote = { host: '127.0.0.1', port: 9 };
  const tunnel = await openSshTunnel(sshd.machine, remote, 8000, new AbortController().signal);
  expect(tunnel).toMatchObject({ ok: false, error: expect.stringContaining('in use') });
});
