/*
 * Drives the command console as a user would and checks the outcome on the page, in the server's
 * record of requests and in the download folder. The tests share one workspace, and `beforeEach`
 * gives them an empty folder, a reset server control and a new console session. A line goes in
 * through `submit`, and `waitForStatus` then watches the latest record. For downloads, `savedFile`
 * waits for the file and `serverBytes` fetches what it should contain.
 */
import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { beforeAll, beforeEach, expect, test } from 'vitest';
import { INPUT as BOT_INPUT, BOT_MODE } from '../testing/conversation-driver';
import { sharedWorkspace } from '../testing/shared-by-file';
import { INPUT, RECORD, submitCommand } from './testing/console-driver';

const workspace = sharedWorkspace();

const WAIT = { timeout: 20_000 };
const BODY = '.kx-command-console__body';
const PALETTE = '.kx-command-console__assist';
const HANDBOOK = 'halvet://resources/handbook';

const submit = (line: string) => submitCommand(workspace.page, line);
const downloads = () => join(workspace.home, 'saved');
const waitForStatus = (status: string) =>
  workspace.page.waitForSelector(`${RECORD}[data-status="${status}"]`);
const hasFocus = () => workspace.page.$eval(INPUT, (input) => input === document.activeElement);

async function submitForFile(line: string) {
  // The wait is set up before the command is submitted, since a chooser that opens earlier would
  // be missed.
  const [chooser] = await Promise.all([workspace.page.waitForFileChooser(), submit(line)]);
  return chooser;
}

async function savedFile(name: string) {
  // Compares the whole listing, so it keeps waiting while a download still has a temporary name,
  // and fails if a second file appears.
  await expect.poll(() => readdir(downloads()), WAIT).toEqual([name]);
  return join(downloads(), name);
}

async function serverBytes(uri: string) {
  // `URLSearchParams` escapes the URI, whose file name may be Chinese.
  const response = await workspace.api.send(
    'GET',
    `/api/v1/content/download?${new URLSearchParams({ uri })}`,
  );
  expect(response.status).toBe(200);
  return Buffer.from(await response.arrayBuffer());
}

beforeAll(async () => {
  const session = await workspace.browser.target().createCDPSession();
  // Set once for the whole browser, so `beforeEach` has to recreate the folder under the same
  // path.
  await session.send('Browser.setDownloadBehavior', { behavior: 'allow', downloadPath: downloads() });
});

beforeEach(async () => {
  // With `force`, a folder that does not exist yet is no error. It is made again at once because
  // `readdir` rejects on a missing folder.
  await rm(downloads(), { recursive: true, force: true });
  await mkdir(downloads());
  await workspace.control.reset();
  await workspace.page.waitForSelector(INPUT);
  // Some tests type straight away without clicking the input, so they rely on this step leaving
  // the focus there.
  await workspace.page.locator('.kx-console__action[aria-label="新建会话"]').click();
});

test('lists a directory from the keyboard and opens an entry in the file browser', async () => {
  const { page, control } = workspace;
  // Tab has to complete the single letter to `kx`, because the text typed next begins with the
  // space after it. The line break at its end acts as Enter.
  await page.keyboard.press('k');
  await page.keyboard.press('Tab');
  await page.keyboard.type(' ls halvet://resources/support-tickets -n 45\n');
  // Of the 45 requested entries 20 are shown first, which leaves 25 for the button. The second
  // notice tells that the directory holds more than was asked for.
  await page.waitForSelector(`${RECORD} ::-p-text("加载更多 (25)")`);
  await page.waitForSelector(`${RECORD} ::-p-text("还有更多条目")`);
  const entries = await page.$$('.kx-command-console__tree-title a');
  expect(entries).toHaveLength(20);
  const listings = await control.requests('/fs/ls');
  // The file browser lists directories too, so the count is narrowed to this one. A single request
  // must serve the whole command.
  expect(listings.filter(({ query }) => String(query.uri).includes('support-tickets'))).toHaveLength(1);
  expect(await hasFocus()).toBe(true);

  const name = await entries[0]!.evaluate((link) => link.textContent);
  await entries[0]!.click();
  await page.waitForSelector(`.kx-file-preview ::-p-text("${name}")`);
});

test('the last "load more" hands its focus to the first new entry', async () => {
  const { page } = workspace;
  // With 22 entries, 20 are shown and 2 remain, so one press uses up the button that holds the
  // focus. The focus must then go to entry 21 instead of getting lost.
  await submit('kx ls halvet://resources/support-tickets -n 22');
  await waitForStatus('success');
  await page.focus('.kx-command-console__load-more');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.kx-command-console__tree-item:nth-child(21) a:focus');
});

test.each([
  ['kx ls halvet://resources/nowhere | grep x', '不支持 Shell 语法'],
  ['kx compile --compile-name <name>', '请将占位符 <name>'],
  ['kx rm', '缺少参数 uri'],
  ['kx session delete ..', '无效参数 session-id: ..'],
])('%s shows its error and sends nothing', async (line, message) => {
  await submit(line);
  await waitForStatus('error');
  expect(await workspace.page.$eval(`${RECORD} article`, (result) => result.textContent)).toContain(message);
  // The file browser may still be loading, but it only reads.
  const requests = await workspace.control.requests('/');
  // Reads by the file browser are let through, except those for the path in the first command,
  // which could come from nothing but that command.
  expect(
    requests.filter(({ method, query }) => method !== 'GET' || String(query.uri).includes('nowhere')),
  ).toEqual([]);
});

test('the palette closes on Escape in its details, and when the focus leaves it', async () => {
  const { page } = workspace;
  await page.keyboard.type('/add');
  await page.keyboard.press('ArrowDown');
  await page.locator('.kx-command-console__hint-name').click();
  // The click before this opened the details, so Escape has to work from there and also bring the
  // focus back to the input.
  await page.keyboard.press('Escape');
  await page.waitForSelector(PALETTE, { hidden: true });
  expect(await hasFocus()).toBe(true);

  // Changes the line to `/ad`, which opens the palette again. This needs the focus that was
  // checked just before.
  await page.keyboard.press('Backspace');
  await page.waitForSelector(PALETTE);
  // Focuses without a click, so that the loss of focus alone has to close the palette.
  await page.focus(BOT_MODE);
  await page.waitForSelector(PALETTE, { hidden: true });
});

test('a visit to the bot keeps the typed line and the scroll position', async () => {
  const { page } = workspace;
  await submit('kx help');
  await waitForStatus('success');
  await page.locator(INPUT).fill('kx stat ');
  // The scroll event tells the list to stop following its end.
  await page.$eval(
    BODY,
    (body) =>
      new Promise((resolve) => {
        // The listener is added before the position changes, and the promise settles once the
        // event has been handled.
        body.addEventListener('scroll', resolve, { once: true });
        body.scrollTop = 100;
      }),
  );
  await page.click(BOT_MODE);
  await page.waitForSelector(BOT_INPUT, { visible: true });
  await page.click('.kx-console__mode[aria-label="终端"]');
  // Waits for the transition to end as well, so the position is read from a settled panel.
  await page.waitForSelector('.kx-console__panel--command:not([hidden], [data-panel-transition])');
  expect(await page.$eval(BODY, (body) => body.scrollTop)).toBe(100);
  // Naming the tag in the selector gives `input` the textarea type, which has `value`.
  expect(await page.$eval(`textarea${INPUT}`, (input) => input.value)).toBe('kx stat ');
});

test('the input takes its focus back after a slow command, unless the user moved it', async () => {
  await workspace.control.addFault({ path: '/system/status', delayMs: 300 });
  await submit('kx status');
  await waitForStatus('success');
  expect(await hasFocus()).toBe(true);

  // This command lasts until its file dialog is closed.
  const chooser = await submitForFile('kx import a halvet://resources');
  // Moves the focus away while the command is still running. Cancelling the dialog ends the
  // command, which must not pull the focus back.
  await workspace.page.click('.kx-command-console__status-label');
  await chooser.cancel();
  await waitForStatus('error');
  expect(await hasFocus()).toBe(false);
});

test('Enter that confirms Chinese input runs nothing', async () => {
  const { page } = workspace;
  const session = await page.createCDPSession();
  await page.keyboard.type('kx find ');
  // Leaves `chong` as unfinished input at the caret, with the selection at its end, 5 letters in.
  // The Enter that follows belongs to the input method and not to the console.
  await session.send('Input.imeSetComposition', { text: 'chong', selectionStart: 5, selectionEnd: 5 });
  await session.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Enter',
    windowsVirtualKeyCode: 13,
  });
  // Replaces the composition with the chosen character, so the line holds no trace of `chong`.
  await session.send('Input.insertText', { text: '重' });
  expect(await page.$eval(`textarea${INPUT}`, (input) => input.value)).toBe('kx find 重');
  expect(await page.$(RECORD)).toBeNull();
});

test.each([
  `${HANDBOOK}/乘船安全须知.docx`,
  'halvet://resources/payments-api/callbacks.log.1.gz',
  `${HANDBOOK}/旧版检票说明.txt`,
])("get saves the server's bytes of %s", async (uri) => {
  // Keeps the last extension only: `callbacks.log.1.gz` is saved as `copy.gz`.
  const name = `copy.${uri.split('.').at(-1)}`;
  await submit(`kx get ${uri} ${name}`);
  expect((await readFile(await savedFile(name))).equals(await serverBytes(uri))).toBe(true);
});

test('an exported pack imports elsewhere with the same bytes', async () => {
  await submit(`kx export ${HANDBOOK} books`);
  // The command was given `books` and adds the extension itself.
  const pack = await savedFile('books.kxpack');
  const chooser = await submitForFile('kx import books.kxpack halvet://resources/timetable');
  await chooser.accept([pack]);
  await waitForStatus('success');
  for (const name of ['乘船安全须知.docx', '旧版检票说明.txt']) {
    // The pack keeps the name of its top folder, so the files land in `handbook` below the import
    // target.
    const copy = await serverBytes(`halvet://resources/timetable/handbook/${name}`);
    expect(copy.equals(await serverBytes(`${HANDBOOK}/${name}`))).toBe(true);
  }
});

test.each([
  ['/content/download', `kx get ${HANDBOOK}/乘船安全须知.docx a.docx`],
  ['/pack/export', `kx export ${HANDBOOK} a`],
])('a cut response of %s is reported and saves nothing', async (path, line) => {
  // The response starts normally and then breaks off, so a good status is no proof of a whole
  // file. No partial file may remain either.
  await workspace.control.addFault({ path, cutAfter: 200 });
  await submit(line);
  await waitForStatus('error');
  expect(await readdir(downloads())).toEqual([]);
});

const ZIP = 'halvet://resources/harbour-photos.zip';

test('a deletion lasts as long as its task, and shows why that failed', async () => {
  const { control, api } = workspace;
  // Asks the server directly, so the answer does not depend on what the page shows.
  const stat = async () => (await api.send('GET', `/api/v1/fs/stat?uri=${ZIP}`)).status;
  // The outcome is set before the command, because the deletion runs as a task on the server.
  // After a failed task the file must still exist.
  await control.post('/tasks', { outcome: 'failed' });
  await submit(`kx rm ${ZIP}`);
  await workspace.page.waitForSelector(`${RECORD}[data-status="error"] ::-p-text(Failed for a test)`);
  expect(await stat()).toBe(200);
  await control.post('/tasks', { outcome: 'completed' });
  await submit(`kx rm ${ZIP}`);
  await waitForStatus('success');
  // Read once without polling: success may be shown only when the file is really gone.
  expect(await stat()).toBe(404);
});

// In the first case the server does carry out the write although the gateway answers 504, so the
// message must speak of a missing confirmation. In the second the server's own reason has to reach
// the user.
test.each([
  ['a gateway that gives up', { answer: { status: 504, body: '<html>' }, carriesOut: true }, '未收到确认'],
  ['a refusal', { refuse: { status: 503, code: 'BUSY' } }, 'Refused for a test'],
])('a write that ends with %s says so', async (_, fault, message) => {
  await workspace.control.addFault({ path: '/content/write', ...fault });
  await submit(`kx write ${HANDBOOK}/旧版检票说明.txt --content more --append`);
  await waitForStatus('error');
  expect(await workspace.page.$eval(`${RECORD} article`, (result) => result.textContent)).toContain(message);
});

test('an import links its result and runs until its task ends', async () => {
  // While the task cannot be read, the command has to stay pending, yet already link to its
  // result. The reset below lifts the fault, and the command can finish.
  await workspace.control.addFault({ path: '/api/v1/tasks/', refuse: { status: 503, code: 'BUSY' } });
  await submit('kx add-resource https://example.com/a.md');
  await workspace.page.waitForSelector(`${RECORD}[data-status="pending"] a[href^="halvet://resources/"]`);
  await workspace.control.reset();
  await waitForStatus('success');
});
