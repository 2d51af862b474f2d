/*
 * Starts, repeats and terminates runs of compile tasks through the page, with faults that delay,
 * refuse or garble the server's answers. What the page says is compared with the requests the
 * control recorded and the runs the API lists. The tests depend on their order: the third leaves a
 * run active, the fourth needs it to find buttons blocked, and the last terminates it.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';
import {
  closeCompileTask,
  DRAWER,
  openCompileTask,
  openRun,
  RUN_DIALOG,
  waitUntilStill,
} from './testing/compile-task-driver';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const workspace = sharedWorkspace();

const WIKI = 'Skerryway wiki';
/** A second task that writes to the wiki's directory. */
const TWIN = 'Twin';
const REPORT = '周报';
const UPDATE_NOW = `${DRAWER} button.ant-btn-primary`;
const CONFIRMATION = '.kx-task-confirm';
const CONFIRM = `${CONFIRMATION} .ant-btn-primary`;
const POLL = { timeout: 20_000 };

/**
 * Keeps the server's order. Callers take element 0 for the latest run, so the list has to come
 * newest first.
 */
const runsOf = async (name: string): Promise<{ status: string }[]> =>
  (await workspace.api.result('GET', `/api/v1/compile/runs?compile_name=${name}`)).runs;

/**
 * Leaves out the GET requests that read tasks and runs under the same path. A reset of the control
 * starts the count again.
 */
const runRequests = async () =>
  (await workspace.control.requests('/api/v1/compile')).filter(({ method }) => method === 'POST');

/** Clicks an action's button, and waits for its confirmation. */
async function askFor(button: string) {
  const { page } = workspace;
  await page.locator(button).click();
  await page.waitForSelector(CONFIRM);
  await waitUntilStill(page);
}

/** Hovers over a disabled button until its tooltip gives the reason. */
async function expectBlocked(button: string, reason: string) {
  const { page } = workspace;
  const disabled = await page.waitForSelector(button);
  const tooltip = async () => {
    // Hovers again at each poll, as the tooltip may not open the first time.
    await disabled!.hover();
    return page.$$eval('[role="tooltip"]', (tooltips) => tooltips.map((each) => each.textContent));
  };
  await expect.poll(tooltip, POLL).toContain(reason);
  // The selector can match a text inside the button, so the state is read from the button around
  // it.
  expect(await disabled!.evaluate((element) => element.closest('button')!.disabled)).toBe(true);
  // Moves the mouse away, so that this tooltip doesn't stay in the way of the next step.
  await page.mouse.move(0, 0);
}

beforeAll(async () => {
  const { api, page } = workspace;
  const wiki = await api.result('GET', `/api/v1/compile/config?compile_name=${WIKI}`);
  // The added slash spells the same directory differently. The twin must still be blocked by a run
  // of the wiki, so comparing the two paths letter by letter would not do.
  const twin = { ...wiki, compile_name: TWIN, from: ['halvet://resources/payments-api'], to: `${wiki.to}/` };
  await api.result('POST', '/api/v1/compile/config/update', twin);
  await api.result('POST', '/api/v1/compile', { compile_name: TWIN });
  // The twin needs a completed run that can be opened later, and it must have ended before the
  // tests look for active ones.
  await vi.waitUntil(async () => (await runsOf(TWIN))[0]?.status === 'completed', POLL);
  await openScheduledTasks(page, 'compile');
  await workspace.control.reset();
}, 60_000);

afterEach(async () => {
  await workspace.control.reset();
  expect(workspace.problems).toEqual([]);
});

test('a run that times out at the gateway is repeated at once and by the user, with the same key, and starts once', async () => {
  const { page, control } = workspace;
  const before = (await runsOf(REPORT)).length;
  await openCompileTask(page, REPORT);
  await askFor(UPDATE_NOW);
  // The server starts the run and still answers 504, twice: once for the click and once for the
  // automatic repeat. The third request, sent by the user's Enter, gets through.
  const late = { answer: { status: 504, body: '<html>' }, carriesOut: true, times: 2 };
  // The question mark keeps the fault off longer paths such as `/api/v1/compile/runs`.
  await control.addFault({ method: 'POST', path: '/api/v1/compile?', ...late });
  await page.locator(CONFIRM).click();
  await page.waitForSelector('.ant-message-notice-error ::-p-text(服务器未确认)');

  // The dialog is still open, with the focus back on its button.
  await page.waitForSelector(`${CONFIRM}:enabled:focus`);
  await page.keyboard.press('Enter');
  await page.waitForSelector(CONFIRMATION, { hidden: true });

  const keys = (await runRequests()).map(({ headers }) => headers['idempotency-key']);
  expect(keys).toEqual([expect.stringMatching(/^compile-manual:\d+:\w+$/), keys[0], keys[0]]);
  // Three requests with one key add a single run.
  expect(await runsOf(REPORT)).toHaveLength(before + 1);
  await closeCompileTask(page);
});

test('an update whose question was closed goes on, and its end is told', async () => {
  const { page, control } = workspace;
  await openCompileTask(page, REPORT);
  // The test before started a run of this task, and a new one can't be asked for until it has
  // ended.
  await vi.waitUntil(async () => (await runsOf(REPORT))[0]?.status === 'completed', POLL);
  await askFor(UPDATE_NOW);
  // Three seconds without an answer leave time to close the question while the request is still on
  // its way.
  const silence = { silentAfter: 0, silentMs: 3000, times: 1 };
  await control.addFault({ method: 'POST', path: '/api/v1/compile?', ...silence });
  await page.locator(CONFIRM).click();
  await page.locator(`${CONFIRMATION} ::-p-text(关闭)`).click();
  await page.waitForSelector(CONFIRMATION, { hidden: true });
  await closeCompileTask(page);
  await page.waitForSelector('::-p-text(已开始更新)');
});

test('a refusal with status 200 or a page of HTML starts no run, and two fast clicks start one', async () => {
  const { page, control } = workspace;
  const fault = { method: 'POST', path: '/api/v1/compile?', times: 1 };
  await openCompileTask(page, WIKI);
  await askFor(UPDATE_NOW);
  await control.addFault({ ...fault, refuse: { status: 200, code: 'INTERNAL' } });
  // The first click uses up the refusal, which isn't repeated: one request. The second click gets
  // the HTML, and so does its repeat: three in all.
  await control.addFault({ ...fault, answer: { body: '<html>Sign in</html>' }, times: 2 });
  // A page may hide a run that was started, so the second request is repeated to learn of it.
  for (const sent of [1, 3]) {
    await page.locator(CONFIRM).click();
    await expect.poll(runRequests, POLL).toHaveLength(sent);
    await page.waitForSelector(`${CONFIRM}:enabled:focus`);
  }

  // From here on, the run doesn't end by itself.
  await control.post('/tasks', { stageMs: 600_000 });
  // Also forgets the three requests above, so that the count at the end is that of the double
  // click.
  await control.reset();
  // Both clicks happen in one call inside the page, closer together than two separate clicks from
  // the test could be.
  await page.$eval(CONFIRM, (button) => {
    (button as HTMLElement).click();
    (button as HTMLElement).click();
  });
  await page.waitForSelector(CONFIRMATION, { hidden: true });
  await page.waitForSelector(`${DRAWER} td ::-p-text(排队中)`);
  expect(await runRequests()).toHaveLength(1);
  await closeCompileTask(page);
});

// The second value is the text of an earlier, completed run, the kind that could otherwise be
// restored.
test.each([
  [WIKI, '定时更新'],
  [TWIN, '初始化创建'],
])('while that run is active, "%s" can neither run nor restore', async (name, completedRun) => {
  const { page } = workspace;
  await openCompileTask(page, name);
  await expectBlocked(UPDATE_NOW, '当前已有活动任务，请等待任务结束');
  await openRun(page, completedRun);
  await expectBlocked(`${RUN_DIALOG} ::-p-text(回滚至此版本)`, '当前有正在运行中的任务，不支持回滚');

  await page.locator(`${RUN_DIALOG} [aria-label="返回任务详情"]`).click();
  await page.waitForSelector(RUN_DIALOG, { hidden: true });
  await closeCompileTask(page);
});

test('a run is terminated although its question was closed before the server had answered', async () => {
  const { page, control } = workspace;
  await openCompileTask(page, WIKI);
  await askFor(`${DRAWER} td button::-p-text(终止)`);
  // Holds back the answer for two seconds, in which the question is closed.
  await control.addFault({ path: '/cancel', silentAfter: 0, silentMs: 2000, times: 1 });
  await page.locator(CONFIRM).click();
  await page.locator(`${CONFIRMATION} ::-p-text(关闭)`).click();
  await page.waitForSelector(CONFIRMATION, { hidden: true });
  await page.waitForSelector('::-p-text(已提交终止)');
  await page.waitForSelector(`${DRAWER} td ::-p-text(终止中)`);
  expect((await runsOf(WIKI))[0]?.status).toBe('cancelling');
});
