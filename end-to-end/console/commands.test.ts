import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';

const workspace = sharedWorkspace();

const WAIT = { timeout: 20_000 };
const INPUT = '.kx-command-console__input';
const RECORD = '.kx-command-console__record:last-child';
const HANDBOOK = 'halvet://resources/handbook';

const downloads = () => join(workspace.home, 'saved');
const waitForStatus = (status: string) =>
  workspace.page.waitForSelector(`${RECORD}[data-status="${status}"]`);
const hasFocus = () => workspace.page.$eval(INPUT, (input) => input === document.activeElement);

async function submit(line: string) {
  await workspace.page.locator(INPUT).click();
  await workspace.page.keyboard.sendCharacter(line);
  await workspace.page.keyboard.press('Enter');
}

async function submitForFile(line: string) {
  const [chooser] = await Promise.all([workspace.page.waitForFileChooser(), submit(line)]);
  return chooser;
}

async function savedFile(name: string) {
  await expect.poll(() => readdir(downloads()), WAIT).toEqual([name]);
  return join(downloads(), name);
}

async function serverBytes(uri: string) {
  const response = await workspace.api.send(
    'GET',
    `/api/v1/content/download?${new URLSearchParams({ uri })}`,
  );
  expect(response.status).toBe(200);
  return Buffer.from(await response.arrayBuffer());
}

beforeAll(async () => {
  const session = await workspace.browser.target().createCDPSession();
  await session.send('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath: downloads() });
});

beforeEach(async () => {
  await rm(downloads(), { recursive: true, force: true });
  await mkdir(downloads());
  await workspace.control.reset();
  await workspace.page.waitForSelector(INPUT);
  // A task notice of an earlier test may cover the button.
  await workspace.page.$eval('button.kx-console__action[aria-label="新建会话"]', (button) => button.click());
});

test('lists a directory from the keyboard and opens an entry in the file browser', async () => {
  const { page, control } = workspace;
  await page.keyboard.press('k');
  await page.keyboard.press('Tab');
  await page.keyboard.type(' ls halvet://resources/support-tickets -n 45\n');
  await page.waitForSelector(`${RECORD} ::-p-text("加载更多 (25)")`);
  const entries = await page.$$('.kx-command-console__tree-title a');
  expect(entries).toHaveLength(20);
  const listings = await control.requests('/fs/ls');
  expect(listings.filter(({ query }) => String(query.uri).includes('support-tickets'))).toHaveLength(1);
  expect(await hasFocus()).toBe(true);

  const name = await entries[0]!.evaluate((link) => link.textContent);
  await entries[0]!.click();
  await page.waitForSelector(`.kx-file-browser ::-p-text("${name}")`);
});

test('the input takes its focus back after a slow command, unless the user moved it', async () => {
  await workspace.control.addFault({ path: '/system/status', delayMs: 300 });
  await submit('kx status');
  await waitForStatus('success');
  expect(await hasFocus()).toBe(true);

  // This command lasts until its file dialog is closed.
  const chooser = await submitForFile('kx import a halvet://resources');
  await workspace.page.click('.kx-command-console__status-label');
  await chooser.cancel();
  await waitForStatus('error');
  expect(await hasFocus()).toBe(false);
});

test('Enter that confirms Chinese input runs nothing', async () => {
  const { page } = workspace;
  const session = await page.createCDPSession();
  await page.keyboard.type('kx find ');
  await session.send('Input.imeSetComposition', { text: 'chong', selectionStart: 5, selectionEnd: 5 });
  await session.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Enter',
    windowsVirtualKeyCode: 13,
  });
  await session.send('Input.insertText', { text: '重' });
  expect(await page.$eval(`textarea${INPUT}`, (input) => input.value)).toBe('kx find 重');
  expect(await page.$(RECORD)).toBeNull();
});

test.each([
  `${HANDBOOK}/乘船安全须知.docx`,
  'halvet://resources/payments-api/callbacks.log.1.gz',
  `${HANDBOOK}/旧版检票说明.txt`,
])("get saves the server's bytes of %s", async (uri) => {
  const name = `copy.${uri.split('.').at(-1)}`;
  await submit(`kx get ${uri} ${name}`);
  expect((await readFile(await savedFile(name))).equals(await serverBytes(uri))).toBe(true);
});

test('an exported pack imports elsewhere with the same bytes', async () => {
  await submit(`kx export ${HANDBOOK} books`);
  const pack = await savedFile('books.kxpack');
  const chooser = await submitForFile('kx import books.kxpack halvet://resources/timetable');
  await chooser.accept([pack]);
  await waitForStatus('success');
  for (const name of ['乘船安全须知.docx', '旧版检票说明.txt']) {
    const copy = await serverBytes(`halvet://resources/timetable/handbook/${name}`);
    expect(copy.equals(await serverBytes(`${HANDBOOK}/${name}`))).toBe(true);
  }
});

test.each([
  ['/content/download', `kx get ${HANDBOOK}/乘船安全须知.docx a.docx`],
  ['/pack/export', `kx export ${HANDBOOK} a`],
])('a cut response of %s is reported and saves nothing', async (path, line) => {
  await workspace.control.addFault({ path, cutAfter: 200 });
  await submit(line);
  await waitForStatus('error');
  expect(await readdir(downloads())).toEqual([]);
});

test('an import links its result and runs until its task ends', async () => {
  await workspace.control.addFault({ path: '/api/v1/tasks/', refuse: { status: 503, code: 'BUSY' } });
  await submit('kx add-resource https://example.com/a.md');
  await workspace.page.waitForSelector(`${RECORD}[data-status="pending"] a[href^="halvet://resources/"]`);
  await workspace.control.reset();
  await waitForStatus('success');
});
