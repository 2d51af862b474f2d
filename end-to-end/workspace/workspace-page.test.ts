/*
 * Drives the workspace page of one shared application in a browser, against a sample server with
 * thirteen libraries. The small helpers read the shared page at the moment they are called, and
 * each test changes that page and then waits for the visible result. The server's control is reset
 * after each test, but the page and its connection carry over, so the order of the tests matters:
 * the one about unsaved text expects the library that the test before it chose.
 */
import { dirname } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { startSampleServer } from '../../sample-server/start';
import { browserPage } from '../file-browser/testing/browser-page';
import { startApplication } from '../testing/application';
import { sharedWorkspace } from '../testing/shared-by-file';
import { storedTexts } from '../testing/stored-texts';

/**
 * The names run from "Harbour 1" to "Harbour 13", so a search for "harbour 12" has one match while
 * "harbour 1" would have five.
 */
const LIBRARIES = Array.from({ length: 13 }, (_, index) => `Harbour ${index + 1}`);
const NOTE = 'halvet://resources/a-note.txt';
const workspace = sharedWorkspace({
  server: { libraries: LIBRARIES, content: [{ uri: NOTE, content: 'Fares' }] },
});

const SEPARATOR = '[aria-label="调整助手面板宽度"]';
const TASK_CENTER = '[data-action="workspace-task-management"]';
const PATIENT = { timeout: 15_000 };

const click = (selector: string) => workspace.page.locator(selector).click();
const shows = (text: string) => workspace.page.waitForSelector(`::-p-text(${text})`);
/**
 * Measures the element right after the separator, so it holds only while the console is the
 * separator's next sibling.
 */
const consoleWidth = () => workspace.page.$eval(SEPARATOR, (line) => line.nextElementSibling!.clientWidth);
const texts = (selector: string) =>
  workspace.page.$$eval(selector, (all) => all.map((one) => one.textContent));

/**
 * Waits for the file browser as well, because the reload can finish before the application has
 * drawn anything to click.
 */
async function reload() {
  await workspace.page.reload();
  await workspace.page.waitForSelector('.kx-file-browser');
}

afterEach(() => workspace.control.reset());

test('the console keeps its chosen width through a narrow window and a reload', async () => {
  const { page } = workspace;
  await page.setViewport({ width: 1600, height: 860 });
  const { x, y } = (await (await page.$(SEPARATOR))!.boundingBox())!;
  await page.mouse.move(x, y + 300);
  await page.mouse.down();
  // The pointer stops at x = 700, which leaves 900 pixels to its right, yet a width of 760 is
  // expected. The drag thus goes past the widest console this window allows.
  await page.mouse.move(1600 - 900, y + 300);
  await page.mouse.up();
  await expect.poll(consoleWidth, PATIENT).toBe(760);

  await page.setViewport({ width: 1024, height: 640 });
  // Only an upper bound is checked here. What counts is that 760 comes back later: the narrowed
  // width must not replace the chosen one, even when the page reloads while narrow.
  await expect.poll(consoleWidth, PATIENT).toBeLessThan(480);
  await reload();
  await page.setViewport({ width: 1600, height: 860 });
  await expect.poll(consoleWidth, PATIENT).toBe(760);

  await page.focus(SEPARATOR);
  // The console lies after the separator, so moving the line to the right narrows it by one step
  // of 16: 760 - 16 = 744.
  await page.keyboard.press('ArrowRight');
  await expect.poll(consoleWidth, PATIENT).toBe(744);
});

test('a cancel that is refused with status 200 shows as an error, and an accepted one ends the task', async () => {
  const { api, control } = workspace;
  // Stages of ten minutes keep the task in progress for the whole test, so that there is something
  // to cancel.
  await control.post('/tasks', { stageMs: 600_000 });
  await api.result('POST', '/api/v1/content/reindex', { uri: 'halvet://resources/handbook', wait: false });
  // The fault applies once, so the first cancel is refused and the second gets through. With
  // status 200 the refusal can be told only from the body, not from the HTTP status.
  await control.addFault({
    path: '/cancel',
    times: 1,
    refuse: { status: 200, code: 'BUSY', message: 'Not now' },
  });
  await click(TASK_CENTER);
  await shows('1 个处理中');

  await click('[aria-label="取消任务"]');
  await workspace.page.waitForSelector('.ant-message-error ::-p-text(Not now)');
  // Matches the button only once it has stopped loading, so the second click cannot land while the
  // refused request is still being handled.
  await click('[aria-label="取消任务"]:not(.ant-btn-loading)');
  await shows('已请求取消任务');
  await click('.kx-task-table .ant-table-row ::-p-text(详情)');
  await workspace.page.waitForSelector('.kx-task-detail ::-p-text(取消)');
  await click('::-p-text(在工作台中打开)');
  await workspace.page.waitForSelector('.kx-file-browser');
});

test('leaving the task center by keyboard leaves the focus on the page', async () => {
  const { page } = workspace;
  await click(TASK_CENTER);
  // The button that has the focus disappears together with the task center, and the browser would
  // then drop the focus to the body. The selector below matches only if the focus has moved into
  // the workspace panel.
  await (await page.waitForSelector('.kx-task-center__header button'))!.press('Enter');
  await page.waitForSelector('[data-route-panel="workspace"]:focus-within .kx-file-browser');
});

test('after a change of connection neither the tasks nor the key of the one before are left', async () => {
  const { page, call, server } = workspace;
  const other = await startSampleServer();
  try {
    await call('credentials.save-and-connect', {
      baseUrl: other.services.api,
      apiKey: other.apiKey,
      name: 'Other',
    });
    await reload();
    // Follows one key through the card: masked at first and absent from the whole markup, then
    // shown, then copied. Looking at the full page content also catches a key kept in an attribute
    // while the mask is on screen.
    const revealKey = async (key: string) => {
      await click('[data-action="workspace-api-key"]');
      await shows('*'.repeat(19));
      expect(await page.content()).not.toContain(key);
      await click('[aria-label="显示 API Key"]');
      await shows(key);
      await click('.kx-api-key-card ::-p-text(复制 API Key)');
      await shows('已复制');
      expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(key);
    };
    // Reading the clipboard needs a permission for the page's origin, so this has to come before
    // the first call of revealKey.
    await workspace.browser
      .defaultBrowserContext()
      .overridePermissions(new URL(page.url()).origin, ['clipboard-read', 'clipboard-sanitized-write']);
    await revealKey(other.apiKey);
    await click(TASK_CENTER);
    await page.waitForSelector('.kx-task-table');

    // The delay is longer than the waits below, so the new connection's tasks cannot arrive in
    // time. A table found now could only hold rows of the connection just left.
    await workspace.control.addFault({ path: '/tasks', delayMs: 60_000 });
    await click('[data-action="workspace-account-menu"]');
    await click('[data-switcher-connection-id][aria-current="false"]');
    await shows('正在加载后台任务…');
    expect(await page.$('.kx-task-table')).toBeNull();
    // An open menu could cover the button that revealKey clicks first.
    await page.waitForSelector('.kx-account-menu', { hidden: true });
    await revealKey(server.apiKey);

    const stored = await storedTexts(workspace);
    for (const key of [server.apiKey, other.apiKey]) expect(stored).not.toContain(key);
  } finally {
    // This server belongs to the test alone, so it is closed here even when an expectation fails.
    await other.close();
  }
});

test('an e-mail account finds a library by typing, and the next requests go to it', async () => {
  const { page, call, server, control } = workspace;
  await call('workbench.login-email', { email: server.email, password: server.password });
  await reload();
  await click('.kx-scope-breadcrumb button');
  // The leading space and the capitals are deliberate input: the search must ignore both to find
  // "Harbour 12".
  await page.locator('[placeholder="搜索库"]').fill(' HARBOUR 12');
  await expect.poll(() => texts('[role="option"]'), PATIENT).toEqual(['Harbour 12']);

  await control.reset();
  await click('[role="option"]');
  // Reads the newest listing request. Before there is one the result is undefined, the expectation
  // fails and the poll tries again.
  const lastListing = async () => JSON.stringify((await control.requests('/fs/ls')).at(-1)?.headers);
  await expect.poll(lastListing, PATIENT).toContain('library-12');
});

test('a console link and another library each ask before unsaved text is left', async () => {
  const { page } = workspace;
  const browser = browserPage(workspace);
  await page.locator('.kx-console textarea').fill('kx ls halvet://resources/payments-api/src');
  await page.keyboard.press('Enter');
  await browser.open(NOTE);
  await browser.press('编辑');
  await page.waitForSelector('.cm-content:focus');
  await page.keyboard.type('New ');

  // Each entry lists the clicks that lead away from the editor: one on a link in the console, or
  // two to open the breadcrumb and pick a library.
  const ways = [['.kx-console ::-p-text(backoff.ts)'], ['.kx-scope-breadcrumb button', '[role="option"]']];
  for (const steps of ways) {
    for (const selector of steps) await click(selector);
    // Waits until the button for staying has the focus, since Enter acts on the focused element.
    // After each round the typed "New " must still stand before the stored "Fares".
    await page.waitForSelector('button:focus::-p-text(继续编辑)');
    await page.keyboard.press('Enter');
    await page.waitForSelector('::-p-text(继续编辑)', { hidden: true });
    expect(await texts('.cm-content')).toEqual(['New Fares']);
  }
  expect(await texts('.kx-scope-breadcrumb button')).toContain('Harbour 12');
  // Gives up the edit for real this time, so the next test does not reload a page with unsaved
  // text.
  await browser.press('取消');
  await click('button::-p-text(放弃并离开)');
});

// This test ends the shared application, so it comes last.
test('the console keeps its width through a restart', async () => {
  await reload();
  await workspace.page.focus(SEPARATOR);
  await workspace.page.keyboard.press('Home');
  // Left widens the console by the same step of 16, so 316 means that Home had set it to 300. A
  // width one step off the limit shows that the chosen value is restored, not just a limit.
  await workspace.page.keyboard.press('ArrowLeft');
  await expect.poll(consoleWidth, PATIENT).toBe(316);
  await workspace.stop();

  // The new application gets the parent of the old data folder, which is how it finds the width
  // stored before the stop.
  const { page, stop } = await startApplication(dirname(workspace.dataFolder), {
    settings: { ...workspace.server.productSettings, monitoringId: '' },
  });
  try {
    await page.waitForSelector(SEPARATOR);
    // The attribute is text, hence '316' in quotes, unlike the measured widths above.
    expect(await page.$eval(SEPARATOR, (line) => line.ariaValueNow)).toBe('316');
  } finally {
    await stop();
  }
});
