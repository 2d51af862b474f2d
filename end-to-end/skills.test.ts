import { join } from 'node:path';
import { writeWithFolders } from '@testing/write-with-folders';
import { expect } from 'vitest';
import { writeSampleHome } from '../sample-server/home/sample-home';
import { startSampleServer } from '../sample-server/start';
import { ServerControl } from '../sample-server/testing/server-control';
import { TestClient } from '../sample-server/testing/test-client';
import { until } from './testing/application';
import { applicationTest as test } from './testing/application-test';

test('a skill that was improved on the server is replaced only on request', async ({
  folder,
  start,
  onTestFinished,
}) => {
  const server = await startSampleServer();
  onTestFinished(() => server.close());
  const control = new ServerControl(server);
  const api = new TestClient(server, server.apiKey);
  const textOf = (name: string, text: string) => `---\nname: ${name}\ndescription: For tests\n---\n${text}`;
  const uri = 'halvet://~/skills/fares/SKILL.md';
  const serverText = () => api.result('GET', `/api/v1/content/read?uri=${uri}&raw=true`);
  const names = ['fares', 'minutes'];
  const write = (text: string) =>
    Promise.all(
      names.map((name) =>
        writeWithFolders(join(folder, `home/.claude/skills/${name}/SKILL.md`), textOf(name, text)),
      ),
    );
  await writeSampleHome(join(folder, 'home'), { agents: ['claude-code'] });
  await write('First');

  const { call, page } = await start({ settings: server.productSettings });
  await call('credentials.save-and-connect', { baseUrl: server.services.api, apiKey: server.apiKey });
  await call('preferences.update', { onboardingCompleted: true, language: 'en-US' });
  const { items } = await call('skills-hub.list');
  await call('skills-hub.batch-sync', { skillIds: items.map(({ id }) => id) });
  await write('Second');
  const improved = textOf('fares', 'Improved');
  await api.result('POST', '/api/v1/content/write', { uri, content: improved, mode: 'replace' });

  await control.addFault({ path: '/fs/ls', refuse: { status: 429, code: 'BUSY' } });
  await page.reload();
  await page.locator('[data-nav="agents"]').click();
  await page.locator('[role="tab"] ::-p-text(Skills)').click();
  const allBut = (others: number, state: string) =>
    until(Date.now() + 10_000, async () => {
      const marks = await page.$$(`.kx-asset-row [data-sync-state="${state}"]`);
      return marks.length === items.length - others;
    });
  await allBut(0, 'unknown');
  await control.reset();
  await page.locator('.kx-unread-server button').click();
  await page.locator('.kx-action-strip ::-p-text(Sync Pending \\(1\\))').click();
  await allBut(1, 'synced');
  expect(await serverText()).toBe(improved);

  await page.locator('.kx-asset-row ::-p-text(fares)').click();
  await page.locator('.kx-asset-detail button ::-p-text(Overwrite Sync)').click();
  await allBut(0, 'synced');
  expect(await serverText()).toBe(textOf('fares', 'Second'));
});
