/*
 * Follows one wiki file through its version history: comparing versions, restoring them, rendering
 * one, and recovering from a deletion. The tests reach the history through the compile task's run
 * dialog, and change the file behind the page's back through the API. They share one workspace and
 * build on each other: the last test restores the text that the second one wrote, so their order
 * matters. Stored text is read from the server, so a success message alone is not enough.
 */
import { expect, test } from 'vitest';
import { readServerFile } from '../testing/read-server-file';
import { sharedWorkspace } from '../testing/shared-by-file';
import { openCompileTask, openRun, RUN_DIALOG } from './testing/compile-task-driver';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const workspace = sharedWorkspace();
const POLL = { timeout: 20_000 };
const FILE = 'halvet://resources/wiki/支付回调.md';
const VERSIONS = '.kx-output-versions';
const PICTURE = 'design-notes/img/boardings.png';
const QUESTION = '.kx-rollback-confirm';

const storedText = (): Promise<string> => readServerFile(workspace, FILE);
/**
 * The click waits for an enabled button that is not loading, so a press cannot land while an
 * earlier request is still running.
 */
const press = (text: string) =>
  workspace.page.locator(`button:enabled:not(.ant-btn-loading)::-p-text(${text})`).click();
const shownText = () => workspace.page.$eval(`${VERSIONS} [role="tabpanel"]`, (panel) => panel.textContent);
const entries = () =>
  workspace.page.$$eval(`${VERSIONS}__list button`, (buttons) => buttons.map((button) => button.textContent));

test("two versions are compared, and a restore never replaces another client's unseen text", async () => {
  const { page, api, control } = workspace;
  await openScheduledTasks(page, 'compile');
  await openCompileTask(page, 'Skerryway wiki');
  await openRun(page, '定时');
  await page.waitForSelector(`${VERSIONS} .kx-version-diff__legend`);
  // The `s` flag lets the dot cross line breaks, as the old and the new wording may stand on
  // different lines.
  await expect.poll(shownText, POLL).toMatch(/开船前 30 分钟.*开船前 15 分钟/s);
  // The newest version is selected at first, so restoring is disabled; the reason appears on
  // hovering the element around the button.
  await page.locator(`${VERSIONS} .kx-disabled-reason`).hover();
  await page.waitForSelector('[role="tooltip"]::-p-text(所选快照已是当前文件版本)');

  // The second version against the oldest, instead of against its predecessor.
  await page.locator(`${VERSIONS}__list button:nth-child(2)`).click();
  await expect.poll(shownText, POLL).toContain('失败后最多重试三次');
  await page.locator(`${VERSIONS}__base .ant-select`).click();
  await page.locator('.ant-select-item:last-child').click();
  // Against the oldest version this line counts as added, hence the plus sign in front of it.
  await expect.poll(shownText, POLL).toMatch(/\+\s*结算服务每天/);

  await press('回滚至此版本');
  await page.waitForSelector(QUESTION, { visible: true });
  // Another client writes while the question is open. The confirmed restore is then based on an
  // outdated state, and the server has to refuse it.
  await api.result('POST', '/api/v1/content/write', { uri: FILE, content: 'Written meanwhile\n' });
  await press('确定回滚');
  await page.waitForSelector(`${VERSIONS} [role="alert"] ::-p-text(has changed since)`);
  await page.waitForSelector(QUESTION, { hidden: true });
  expect(await storedText()).toContain('Written meanwhile');
  // The history is polled because the list catches up with the foreign write only after the
  // refusal.
  await expect.poll(entries, POLL).toHaveLength(5);

  // Escape closes only the question, and returns to the button that asked it.
  await press('回滚至此版本');
  await page.waitForSelector(QUESTION, { visible: true });
  await page.keyboard.press('Escape');
  await page.waitForSelector(QUESTION, { hidden: true });
  await page.waitForSelector(`${RUN_DIALOG} button:focus::-p-text(回滚至此版本)`);

  const signInPage = { headers: { 'content-type': 'text/html' }, body: '<html>Sign in</html>' };
  // One restore is answered with an HTML page. The question must stay open with an alert, so that
  // the second confirmation can succeed without asking again.
  await control.addFault({ path: '/api/v1/snapshot/restore', answer: signInPage, times: 1 });
  await press('回滚至此版本');
  await press('确定回滚');
  await page.waitForSelector(`${QUESTION} [role="alert"]`);
  await press('确定回滚');
  await page.waitForSelector('.ant-message-success ::-p-text(回滚已完成)');
  expect(await storedText()).toContain('开船前 30 分钟');
  // The end anchor requires the newest entry to finish with the rollback label.
  await expect.poll(async () => (await entries())[0], POLL).toMatch(/最新回退$/);
  expect(workspace.problems).toEqual([]);
});

/** Reloads the window, and shows the content of the file's newest version. */
async function showNewestVersion() {
  const { page } = workspace;
  await page.reload();
  await openScheduledTasks(page, 'compile');
  await openCompileTask(page, 'Skerryway wiki');
  await openRun(page, '定时');
  // Several buttons match, and the locator takes the first, which is the newest version.
  await page.locator(`${VERSIONS}__list button`).click();
  await page.locator(`${VERSIONS}__compare [role="switch"]`).click();
}

test("a version's formula, comment, picture and link look and work as in the file browser", async () => {
  const { page, api } = workspace;
  const formula = '<!-- checked --> \\(f = 0.1 \\cdot p\\)';
  const content = `[The chart](../${PICTURE}) ${formula}\n\n![Boardings](../${PICTURE})\n`;
  await api.result('POST', '/api/v1/content/write', { uri: FILE, content });
  await showNewestVersion();
  const picture = await page.waitForSelector(`${VERSIONS} img[src^="blob:"]`);
  // Compares the displayed proportions with the picture's own. Before loading, 0 / 0 gives NaN,
  // which matches nothing, so the poll goes on; a precision of 1 then allows a difference below
  // 0.05.
  const distortion = () =>
    picture!.evaluate((image) => image.width / image.height - image.naturalWidth / image.naturalHeight);
  await expect.poll(distortion, POLL).toBeCloseTo(0, 1);

  await page.waitForSelector(`${VERSIONS} .katex`);
  // The HTML comment is part of the written text but must not be shown. The check follows the
  // formula's appearance, so the content has been rendered by then.
  expect(await shownText()).not.toContain('checked');

  await page.locator(`${VERSIONS} a::-p-text(The chart)`).click();
  await page.waitForSelector('[role="treeitem"][aria-selected="true"] ::-p-text(boardings.png)');
  // Following the link has to close the run dialog as well, or it would cover the file browser.
  expect(await page.$(RUN_DIALOG)).toBeNull();
});

test('the version that deleted a file says so, and an earlier one brings the file back', async () => {
  const { page } = workspace;
  await workspace.api.result('DELETE', `/api/v1/fs?uri=${FILE}`);
  await showNewestVersion();
  await expect.poll(shownText, POLL).toBe('此版本的文件已被删除，暂无正文');
  expect((await entries())[0]).toMatch(/最新已删除$/);
  // The first entry is the deletion itself, so the second is the last version that still has text.
  await page.locator(`${VERSIONS}__list button:nth-child(2)`).click();
  await press('回滚至此版本');
  await press('确定回滚');
  await page.waitForSelector('.ant-message-success ::-p-text(回滚已完成)');
  expect(await storedText()).toContain('The chart');
});
