import { afterAll, beforeAll, expect, test } from 'vitest';
import { type SampleServer, startSampleServer } from '../../sample-server/start';
import { TestClient } from '../../sample-server/testing/test-client';
import { browserPage } from '../file-browser/testing/browser-page';
import { BOT_MODE, conversationDriver, STREAM, WAIT } from '../testing/conversation-driver';
import { readServerFile } from '../testing/read-server-file';
import { sharedWorkspace } from '../testing/shared-by-file';

const FILE = 'halvet://resources/a.txt';
const content = [{ uri: FILE, content: 'first' }];
const workspace = sharedWorkspace({ server: { content } });
const browser = browserPage(workspace);
const bot = conversationDriver(workspace);
let other: SampleServer;

beforeAll(async () => {
  const { call, page } = workspace;
  const { profileId } = await call('workbench.get-snapshot');
  other = await startSampleServer({ content });
  await call('credentials.save-and-connect', { baseUrl: other.services.api, apiKey: other.apiKey });
  await call('workbench.switch-connection', { profileId });
  await page.reload();
  await page.waitForSelector('.kx-file-browser');
});
afterAll(() => other.close());

test('a running save and an unfinished answer reach the server that they belong to', async () => {
  const { page, api, control } = workspace;
  await page.locator(BOT_MODE).click();
  await control.addFault({ path: STREAM, silentAfter: 30, times: 1 });
  await bot.send('payment callbacks');
  await browser.waitForText('answers this best');
  const id = await bot.sessionId();
  await browser.open(FILE);
  await browser.press('编辑');
  await browser.type(' mine');
  await control.addFault({ path: '/content/read', delayMs: 1500, times: 1 });
  await browser.press('保存');
  await page.locator('[data-nav="settings"]').click();
  await page.locator('[data-settings-tab="account"]').click();
  await page.locator('.kx-settings button::-p-text(切换使用)').click();
  await expect
    .poll(async () => (await workspace.call('workbench.get-snapshot')).baseUrl, WAIT)
    .toBe(other.services.api);

  const { messages } = await api.result('GET', `/api/v1/sessions/${id}/context`);
  expect(messages.map(({ role }: { role: string }) => role)).toEqual(['user', 'assistant']);
  expect(await readServerFile(workspace, FILE)).toBe('first mine');
  const second = new TestClient(other, other.apiKey);
  expect(await second.result('GET', `/api/v1/content/read?uri=${FILE}`)).toBe('first');
});
