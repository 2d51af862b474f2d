import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { desktopConfig } from '@config/desktop.config';
import type { Page } from 'puppeteer-core';
import { afterEach, expect, test } from 'vitest';
import { browserPage } from '../file-browser/testing/browser-page';
import { importDriver, writeFiles } from '../import/testing/import-driver';
import { BOT_MODE, COMMIT, conversationDriver, INPUT, STREAM } from '../testing/conversation-driver';
import { treeRow } from '../testing/preview-driver';
import { readServerFile } from '../testing/read-server-file';
import { sharedWorkspace } from '../testing/shared-by-file';

const at = (name: string) => `halvet://resources/${name}.txt`;
const names = ['reload', 'move', 'leave', 'renew', 'expire', 'gone-1', 'heir-1', 'gone-2', 'heir-2'];
const workspace = sharedWorkspace({
  server: {
    libraries: ['Harbour', 'Quay'],
    content: names.map((name) => ({ uri: at(name), content: 'Fares' })),
  },
});
const browser = browserPage(workspace);
const bot = conversationDriver(workspace);

const EDITOR = '.cm-content';
const TERMINAL = '.kx-console textarea';
const LONGER_THAN_A_HANG_MS = 1.3 * desktopConfig.recovery.unresponsiveTimeoutMs;
const PATIENT = { timeout: 20_000 };
const draft = () => workspace.page.$eval(EDITOR, (editor) => editor.textContent);
const command = () => workspace.page.$eval(TERMINAL, (input) => (input as HTMLTextAreaElement).value);
const click = (selector: string) => workspace.page.locator(selector).click();

async function edit(name: string, text: string): Promise<void> {
  await browser.open(at(name));
  await browser.press('编辑');
  await workspace.page.waitForSelector(`${EDITOR}:focus`);
  await browser.type(text);
}

/** Reloads the page, and answers the question that has to come first. */
async function reload(page: Page, answer: 'accept' | 'dismiss', thinkingMs = 0): Promise<void> {
  const asked = new Promise((resolve) =>
    page.once('dialog', async (dialog) => {
      await wait(thinkingMs);
      resolve(dialog[answer]());
    }),
  );
  const reloading = page.evaluate(() => location.reload());
  await asked;
  await reloading.catch(() => {});
}

/** Copies the text of each listed draft, the latest first, and drops it. */
async function takeDrafts(): Promise<string[]> {
  const { page } = workspace;
  const copied = await page.evaluateHandle(() => {
    const texts: string[] = [];
    navigator.clipboard.writeText = async (text) => void texts.push(text);
    return texts;
  });
  for (let count = (await page.$$('button::-p-text(放弃草稿)')).length; count > 0; count--) {
    await browser.press('复制内容');
    await browser.waitForText('已复制');
    await browser.press('放弃草稿');
    await bot.clickInDialog('.kx-button--primary');
    await page.waitForFunction(
      (left) => document.querySelectorAll('.kx-file-browser__file-list li').length === left,
      {},
      count - 1,
    );
  }
  return copied.jsonValue();
}

afterEach(() => workspace.control.reset());

test('a reload asks first, and the text is offered afterwards, to be saved where it was loaded', async () => {
  const { page } = workspace;
  await page.locator(TERMINAL).fill('kx find half');
  await edit('reload', ' rise');
  // The open question blocks the page, which must not pass for a hung one.
  await reload(page, 'dismiss', LONGER_THAN_A_HANG_MS);
  expect(await draft()).toBe('Fares rise');

  await reload(page, 'accept');
  await expect.poll(command, PATIENT).toBe('kx find half');
  await browser.open(at('reload'));
  await browser.press('继续编辑');
  await page.waitForSelector(EDITOR);
  await browser.type(' soon');
  await browser.save();
  expect(await readServerFile(workspace, at('reload'))).toBe('Fares rise soon');
  expect(await page.$('::-p-text(未保存的草稿)')).toBeNull();
});

test('a draft follows its file, and can be copied after a colleague has deleted the file', async () => {
  const { page, api } = workspace;
  await edit('move', ' rise');
  await page.locator(TERMINAL).fill(`kx mv ${at('move')} ${at('moved')}`);
  await page.keyboard.press('Enter');
  await page.waitForSelector(`${treeRow(at('moved'))}[aria-selected="true"]`);
  await browser.press('继续编辑');
  await page.waitForSelector(EDITOR);
  expect(await draft()).toBe('Fares rise');

  await api.result('DELETE', `/api/v1/fs?uri=${at('moved')}`);
  await reload(page, 'accept');
  await browser.press('moved.txt');
  await browser.waitForText('此文件或目录不存在');
  expect(await takeDrafts()).toEqual(['Fares rise']);
});

test.each([
  ['closed', 'gone-1', 'heir-1'],
  ['open', 'gone-2', 'heir-2'],
])('a file takes the name of a deleted one with a draft, whose editor is %s', async (state, gone, heir) => {
  const { page } = workspace;
  const run = async (line: string) => {
    await page.locator(TERMINAL).fill(line);
    await page.keyboard.press('Enter');
  };
  const [first, last] = state === 'open' ? [heir, gone] : [gone, heir];
  await edit(first, ' rise');
  await reload(page, 'accept');
  await edit(last, ' fall');
  await run(`kx rm ${at(gone)}`);
  await page.waitForSelector(treeRow(at(gone)), { hidden: true });
  await run(`kx mv ${at(heir)} ${at(gone)}`);
  await page.waitForSelector(treeRow(at(heir)), { hidden: true });
  if (state === 'closed') await browser.press('继续编辑');
  await browser.type(' again');

  await reload(page, 'accept');
  await page.waitForSelector('::-p-text(未保存的草稿)');
  expect(await takeDrafts()).toEqual(['Fares fall again', 'Fares rise']);
});

test('a reload asks while a text could not be stored', async () => {
  const { page } = workspace;
  const put = await page.evaluateHandle(() => IDBObjectStore.prototype.put);
  await page.evaluate(() => {
    IDBObjectStore.prototype.put = () => {
      document.body.dataset.isFull = 'true';
      throw new DOMException('Full', 'QuotaExceededError');
    };
  });
  await page.locator(TERMINAL).fill('kx find whole');
  await page.waitForSelector('[data-is-full]');
  await reload(page, 'dismiss');
  expect(await command()).toBe('kx find whole');
  await page.evaluate((original) => {
    IDBObjectStore.prototype.put = original;
  }, put);
});

test('a reload asks while an import runs, and so do the settings', async () => {
  const { page, control, home, call } = workspace;
  const imports = importDriver(page);
  await writeFiles(home, ['import/a.txt']);
  await control.addFault({ path: 'temp_upload', silentAfter: 0, silentMs: 3000, times: 1 });
  await imports.open('local');
  await imports.drop([join(home, 'import')]);
  await imports.click('开始导入');
  await reload(page, 'dismiss');
  await imports.close();
  await click('[data-nav="settings"]');
  await click('[data-settings-tab="account"]');
  await click('.kx-settings button::-p-text(断开)');
  await page.waitForSelector('button:focus::-p-text(继续导入)');
  await page.keyboard.press('Enter');
  await click('[data-nav="workspace"]');
  await page.waitForSelector('.ant-message ::-p-text(已导入 1 个资源)');
  expect((await call('workbench.get-snapshot')).connected).toBe(true);
});

test('a reload and a disconnect ask while the server does not take what was said', async () => {
  const { page, control } = workspace;
  const refuse = { status: 503, code: 'BUSY', message: 'Busy' };
  await control.addFault({ method: 'POST', path: '/messages', refuse });
  await click(BOT_MODE);
  await bot.send('Where is the payments service?');
  await page.waitForSelector(COMMIT, PATIENT);
  await page.waitForSelector('::-p-text(保存对话失败)', PATIENT);
  await reload(page, 'dismiss');
  await click('[data-nav="settings"]');
  await click('[data-settings-tab="account"]');
  await click('.kx-settings button::-p-text(断开)');
  await page.waitForSelector('::-p-text(对话还没有保存，仍要离开？)', PATIENT);
  await page.waitForSelector('.ant-modal button:focus');
  await page.keyboard.press('Enter');
  await control.reset();
  await click('[data-nav="workspace"]');
  await page.waitForSelector('::-p-text(保存对话失败)', { hidden: true });
});

test('the settings ask before they take unsaved text away, and forget what is given up', async () => {
  const { page, call } = workspace;
  await edit('leave', ' rise');
  await click('[data-nav="settings"]');
  for (const [section, button] of [
    ['account', '断开'],
    ['account', '删除'],
    ['appearance', '重新打开'],
  ]) {
    await click(`[data-settings-tab="${section}"]`);
    await click(`.kx-settings button::-p-text(${button})`);
    await page.waitForSelector('button:focus::-p-text(继续编辑)');
    await page.keyboard.press('Enter');
    await page.waitForSelector('::-p-text(继续编辑)', { hidden: true });
    expect([await draft(), (await call('workbench.get-snapshot')).connected]).toEqual(['Fares rise', true]);
  }

  await click('[data-settings-tab="account"]');
  await click('.kx-settings button::-p-text(断开)');
  await click('button::-p-text(放弃并离开)');
  await click('.kx-settings button::-p-text(切换使用)');
  await click('[data-nav="workspace"]');
  await browser.open(at('leave'));
  await browser.waitForText('5 字符数');
  expect(await page.$('::-p-text(未保存的草稿)')).toBeNull();
});

test('behind the task center the answer, the command and the draft go on', async () => {
  const { page, control } = workspace;
  await control.addFault({ path: STREAM, delayMs: 1500 });
  await page.locator(TERMINAL).fill('kx find half');
  await edit('leave', ' rise');
  await click(BOT_MODE);
  await bot.send('Where is the payments service?');
  await click('[data-action="workspace-task-management"]');
  await page.waitForSelector('.kx-task-table');
  expect(await page.$eval('.kx-file-browser', (element) => element.checkVisibility())).toBe(false);
  await control.reset();
  await click('[data-action="workspace-task-management"]');
  await page.waitForSelector('.kx-file-browser', { visible: true });
  // Changes that others made meanwhile are shown.
  await expect.poll(() => control.requests('/fs/ls'), PATIENT).not.toEqual([]);
  await page.waitForSelector('.kx-halvet-bot__message-action--pill', PATIENT);
  expect([await draft(), await command()]).toEqual(['Fares rise', 'kx find half']);

  await click(INPUT);
  await page.keyboard.type('Better asked anew');
  await bot.startNewSession();
  expect(await bot.texts(INPUT)).toEqual(['Better asked anew']);
  await browser.press('取消');
  await click('button::-p-text(放弃并离开)');
});

test('a replaced API key is renewed in place, and the text is saved with the new one', async () => {
  const { page, call, control, server } = workspace;
  const apiKey = 'kx-renewed-0123456789';
  const { profileId } = await call('workbench.get-snapshot');
  await edit('renew', ' rise');
  await control.post('/account', { apiKey });
  await browser.toggle('halvet://resources/handbook');
  await page.waitForSelector(treeRow('halvet://resources/handbook::error'));
  await click('.kx-workspace__disconnected button::-p-text(前往设置更新凭据)');
  await click('.kx-settings button::-p-text(重新填写 Key)');
  await page.locator('[data-field="settings-api-key"]').fill(apiKey);
  await page.keyboard.press('Enter');
  await page.waitForSelector('[data-section="settings-apikey-form"]', { hidden: true });
  await click('[data-nav="workspace"]');
  await page.waitForSelector('.kx-workspace__disconnected', { hidden: true });
  await browser.save();
  await page.waitForSelector(treeRow('halvet://resources/handbook::error'), { hidden: true });
  expect(await call('workbench.get-snapshot')).toMatchObject({ profileId });
  await control.post('/account', { apiKey: server.apiKey });
  expect(await readServerFile(workspace, at('renew'))).toBe('Fares rise');
});

test('an expired session leaves the text in place, and it is saved after the next sign-in', async () => {
  const { page, call, control, server } = workspace;
  const { email, password } = server;
  await call('workbench.login-email', { email, password });
  await page.reload();
  await click('.kx-scope-breadcrumb button');
  await click('[role="option"]::-p-text(Quay)');
  await page.waitForSelector('.kx-scope-breadcrumb ::-p-text(Quay)');
  await edit('expire', ' rise');
  await control.post('/account', { expireSessions: true });
  await browser.press('保存');
  // Puppeteer can miss a text that appears while it searches for it.
  const problem = await page.waitForSelector('.kx-workspace__disconnected');
  expect(await problem?.evaluate(({ textContent }) => textContent)).toContain('邮箱登录会话已过期');
  await click('button::-p-text(重新登录)');
  await page.locator('input[type="password"]').fill(password);
  await page.keyboard.press('Enter');
  await page.waitForSelector('.kx-workspace__disconnected', { hidden: true });
  await click('[data-nav="workspace"]');
  await browser.type(' soon');
  await browser.save();
  expect(await readServerFile(workspace, at('expire'))).toBe('Fares rise soon');
  const writes = await control.requests('/content/write');
  expect(writes.at(-1)?.headers['v-resource-id']).toBe('library-2');
});
