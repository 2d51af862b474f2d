import { join } from 'node:path';
import { expect } from 'vitest';
import { AGENTS } from '../sample-server/home/agents';
import { writeSampleHome } from '../sample-server/home/sample-home';
import { applicationTest as test } from './testing/application-test';

test('the sessions of every agent are listed and opened', async ({ folder, start }) => {
  // The other agents use databases, which not every installation can read.
  const agents = AGENTS.filter(({ log }) => log).map(({ id }) => id);
  await writeSampleHome(join(folder, 'home'), { agents });
  const { call } = await start();
  const { items, countsByAgent } = await call('activity.list-page', {});
  expect(Object.keys(countsByAgent).sort()).toEqual(agents.sort());
  const details = await Promise.all(items.map(({ id }) => call('activity.detail', { sessionId: id })));
  expect(details.map((detail) => detail?.summary.title)).toEqual(items.map(({ title }) => title));
});
