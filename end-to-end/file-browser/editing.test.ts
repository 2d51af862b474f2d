import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeEach, expect, test } from 'vitest';
import { pressWith } from '../testing/press-with';
import { treeRow } from '../testing/preview-driver';
import { readServerFile } from '../testing/read-server-file';
import { sharedWorkspace } from '../testing/shared-by-file';
import { browserPage } from './testing/browser-page';

const at = (name: string) => `halvet://resources/edits/${name}`;
const GBK_BYTES = new Uint8Array([0xc4, 0xe3, 0xba, 0xc3, 0x0a]);
const LONG_TEXT = Array.from({ length: 2500 }, (_, index) => `line ${index}\n`).join('');
const PICTURE = `![](data:image/png;base64,${'iVBORw0K'.repeat(40_000)})`;
const BINARY_BYTES = Uint8Array.from({ length: 256 }, (_, index) => index);

const workspace = sharedWorkspace({
  server: {
    content: [
      ...['refresh', 'stale', 'offline', 'leave'].map((name) => ({
        uri: at(`${name}.txt`),
        content: 'first',
      })),
      { uri: at('windows.txt'), content: '\uFEFFa\r\nb\nc\r\n' },
      { uri: at('picture.md'), content: `# Fares\n\n${PICTURE}\n\nEnd` },
      { uri: at('gbk.txt'), content: GBK_BYTES },
      { uri: at('long.txt'), content: LONG_TEXT },
      { uri: at('letter.docx'), content: BINARY_BYTES },
      { uri: at('picture.png'), content: BINARY_BYTES },
    ],
  },
});
const browser = browserPage(workspace);
const { type, save } = browser;
const stored = (name: string) => readServerFile(workspace, at(name));
const draft = () => workspace.page.$eval('.cm-content', (editor) => editor.textContent);

async function edit(name: string, text: string): Promise<void> {
  await browser.open(at(name));
  await browser.press('编辑');
  await type(text);
}

beforeEach(() => workspace.control.reset());

test('saving works after a refresh, also after one that failed', async () => {
  await edit('refresh.txt', ' second');
  await browser.refresh();
  // Without its date, the file is read again.
  for (const path of ['/fs/stat', '/content/read'])
    await workspace.control.addFault({ path, refuse: { status: 500, code: 'INTERNAL' } });
  await browser.refresh();
  await expect.poll(() => workspace.control.requests('/content/read')).toHaveLength(3);
  await type(' third');
  await workspace.control.reset();
  await save();
  expect(await stored('refresh.txt')).toBe('first second third');
  await browser.waitForText('first second third');
});

test("a save doesn't overwrite another client's change, and keeps the draft", async () => {
  await edit('stale.txt', ' mine');
  await workspace.api.result('POST', '/api/v1/content/write', {
    uri: at('stale.txt'),
    content: 'theirs',
    mode: 'replace',
  });
  await browser.press('保存');
  await browser.waitForText('文件已更新，草稿已保留');
  expect(await draft()).toBe('first mine');
  expect(await stored('stale.txt')).toBe('theirs');
  await browser.row(at('leave.txt')).click();
  await browser.press('放弃并离开');
  await workspace.page.waitForSelector(`${treeRow(at('leave.txt'))}[aria-selected="true"]`);
});

test.each([
  ['a broken connection', { cutAfter: 0 }, '还没有确认保存结果'],
  ['a refusal with status 200', { refuse: { status: 200, code: 'INTERNAL' } }, '保存失败'],
  ['a login page', { answer: { body: '<html>Sign in</html>' } }, '还没有确认保存结果'],
])('after %s the draft stays, and the next save works', async (name, fault, problem) => {
  const expected = `${await stored('offline.txt')}, ${name}`;
  await edit('offline.txt', `, ${name}`);
  await workspace.control.addFault({ path: '/content/write', ...fault });
  await browser.press('保存');
  await browser.waitForText(problem);
  expect(await draft()).toBe(expected);
  await workspace.control.reset();
  await save();
  expect(await stored('offline.txt')).toBe(expected);
  await workspace.page.waitForSelector(`::-p-text(${problem})`, { hidden: true });
});

test('a save keeps the byte order mark and each line end', async () => {
  await edit('windows.txt', 'd\ne');
  await pressWith(workspace.page, 'Control', 'Home');
  await workspace.page.keyboard.type('A');
  await save();
  const file = await workspace.api.send('GET', `/api/v1/content/download?uri=${at('windows.txt')}`);
  expect(Buffer.from(await file.arrayBuffer()).toString()).toBe('\uFEFFAa\r\nb\nc\r\nd\r\ne');
});

test('a text with an embedded picture is edited in colour, and Tab indents it', async () => {
  const { page } = workspace;
  await browser.open(at('picture.md'));
  await browser.press('编辑');
  await page.waitForSelector('.cm-line .token.title ::-p-text(Fares)');
  await pressWith(page, 'Control', 'End');
  await page.keyboard.type(' of it');
  await page.keyboard.press('Tab');
  await save();
  expect(await stored('picture.md')).toBe(`# Fares\n\n${PICTURE}\n\n  End of it`);
});

test("a text that isn't UTF-8 doesn't open in the editor", async () => {
  await browser.open(at('gbk.txt'));
  await browser.press('编辑');
  await browser.waitForText('不是 UTF-8 编码');
  expect(await workspace.page.$('.cm-content')).toBeNull();
});

test.each([
  ['gbk.txt', GBK_BYTES],
  ['letter.docx', BINARY_BYTES],
  ['picture.png', BINARY_BYTES],
])('the download of %s has the stored bytes', async (name, bytes) => {
  await browser.open(at(name));
  await workspace.page.waitForSelector('.kx-file-browser__preview-meta');
  const menu = await workspace.page.$('::-p-aria([name="更多操作"][role="button"])');
  await menu?.click();
  await browser.press('下载', menu ? 'menuitem' : 'button');
  const saved = () => readFile(join(workspace.home, 'Downloads', name)).catch(() => undefined);
  await expect.poll(saved, { timeout: 10_000 }).toEqual(Buffer.from(bytes));
});

test("a sign-in page isn't saved as the downloaded file", async () => {
  await browser.open(at('gbk.txt'));
  await workspace.page.waitForSelector('.kx-file-browser__preview-meta');
  await workspace.control.addFault({ path: '/content/download', answer: { body: '<html>Sign in</html>' } });
  await browser.press('更多操作');
  await browser.press('下载', 'menuitem');
  await browser.waitForText('下载失败');
});

test('copying a text that is shown in part copies all of it', async () => {
  const copied = await workspace.page.evaluateHandle(() => {
    const texts: string[] = [];
    navigator.clipboard.writeText = async (text) => void texts.push(text);
    return texts;
  });
  await browser.open(at('long.txt'));
  await workspace.page.waitForSelector('.kx-file-browser__preview-meta');
  await browser.press('更多操作');
  await browser.press('复制内容', 'menuitem');
  await expect.poll(() => copied.jsonValue(), { timeout: 10_000 }).toEqual([LONG_TEXT]);
});
