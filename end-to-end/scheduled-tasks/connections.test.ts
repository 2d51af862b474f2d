/*
 * Drives the scheduled-task page under three connections: a browser that reports itself offline,
 * an account signed in by e-mail, and a personal library chosen in place of the team's. The tests
 * share one workspace, and the last two call `signInByEmail` before they open the page. Outcomes
 * are read from the page, from the server's stored watches and from the requests that the control
 * channel has recorded.
 */
import { afterEach, expect, test } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';
import { DRAWER, openCompileTask, waitUntilStill } from './testing/compile-task-driver';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const workspace = sharedWorkspace();
const POLL = { timeout: 20_000 };
const EDITOR = '.kx-scheduled-sync';

const listedNames = () =>
  workspace.page.$$eval('.kx-compile-list .ant-table-row td:first-child', (cells) =>
    cells.map((cell) => cell.textContent),
  );

/**
 * The login is a direct call that bypasses any form on the page, so the page is loaded again
 * afterwards to start with the new account.
 */
async function signInByEmail() {
  const { call, page, server } = workspace;
  await call('workbench.login-email', { email: server.email, password: server.password });
  await page.reload();
}

afterEach(async () => {
  // The reset precedes the check, so a recorded problem fails the test without skipping the reset.
  await workspace.control.reset();
  expect(workspace.problems).toEqual([]);
});

test('a local server is read and its task is run while the browser is offline', async () => {
  const { page } = workspace;
  await page.waitForSelector('.kx-file-browser [role="treeitem"]');
  // Only the event is dispatched and the network stays up, so a local server can still answer.
  await page.evaluate(() => window.dispatchEvent(new Event('offline')));
  await openScheduledTasks(page, 'compile');
  await openCompileTask(page, '周报');
  await page.locator(`${DRAWER} button.ant-btn-primary`).click();
  await page.waitForSelector('.kx-task-confirm');
  await waitUntilStill(page);
  await page.locator('.kx-task-confirm .ant-btn-primary').click();
  await page.waitForSelector('.kx-task-confirm', { hidden: true });
});

test('an e-mail account changes an interval through the member service', async () => {
  const { page, control } = workspace;
  await signInByEmail();
  await openScheduledTasks(page);
  await page.locator('tr:has([data-platform="gitea"]) [aria-label="编辑定时周期"]').click();
  await page.locator(`${EDITOR} [role="spinbutton"]`).click({ count: 3 });
  await page.keyboard.type('7');
  // Leaving out the loading button makes the second press wait until the failed request has ended.
  const confirm = () => page.locator(`${EDITOR} .ant-btn-primary:not(.ant-btn-loading)`).click();

  const signInPage = { headers: { 'content-type': 'text/html' }, body: '<html>Sign in</html>' };
  await control.addFault({ path: '/UpdateQuorindaleWatch', answer: signInPage, times: 1 });
  await confirm();
  await page.waitForSelector('.ant-message-error');
  await confirm();
  await page.waitForSelector(EDITOR, { hidden: true });
  // The unit is left unchanged, and 7 is stored as 7 × 60 = 420.
  expect(await workspace.api.result('GET', '/api/v1/watches')).toContainEqual(
    expect.objectContaining({ path: expect.stringContaining('payments-api'), watch_interval: 420 }),
  );
});

test('changing to a personal library reads the list again, without the team task', async () => {
  const { page, control } = workspace;
  await signInByEmail();
  await openScheduledTasks(page, 'compile');
  await expect.poll(listedNames, POLL).toContain('team_compile');
  await page.locator('.kx-scope-breadcrumb button').click();
  await page.locator('[role="option"]::-p-text(林越的个人库)').click();

  const lastRead = async () => JSON.stringify((await control.requests('/compile/configs')).at(-1)?.headers);
  await expect.poll(lastRead, POLL).toContain('personal');
  // An exact match, so a leftover `team_compile` row fails here, as would another order.
  await expect.poll(listedNames, POLL).toEqual(['周报', 'Skerryway wiki']);
});
