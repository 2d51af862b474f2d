/*
 * Checks the compile task screens for use by keyboard and for fit in a small window. The list
 * leads to a drawer and the drawer to a run, and focus has to come back along the same way when
 * they close. The tests share one page; the last two change its language, theme and size and
 * reload it.
 */
import { expect, test } from 'vitest';
import { sharedWorkspace } from '../testing/shared-by-file';
import { DRAWER, openCompileTask, openRun, RUN_DIALOG } from './testing/compile-task-driver';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const workspace = sharedWorkspace();

const WIKI = 'Skerryway wiki';
const MENU_BUTTON = `[aria-label="${WIKI} 的更多操作"]`;
const POLL = { timeout: 20_000 };

/**
 * Waits for the focus, since menus and dialogs may move it a little later.
 */
const hasFocus = (selector: string) => workspace.page.waitForSelector(`${selector}:focus`);

/** Waits until no element that matches is cut off, or lies outside the window. */
function expectWhole(selector: string) {
  const cutOff = () =>
    workspace.page.$$eval(selector, (elements) => {
      // An empty list would pass as nothing cut off, so a selector without a match reports itself
      // and the poll goes on.
      if (elements.length === 0) return ['nothing matches'];
      const isCut = (element: Element) => {
        const { left, top, right, bottom } = element.getBoundingClientRect();
        const isOutside = left < 0 || top < 0 || right > innerWidth || bottom > innerHeight;
        // Content wider than its box is cut off too. Both widths are rounded to whole pixels, so a
        // difference of one is allowed.
        return isOutside || element.scrollWidth > element.clientWidth + 1;
      };
      return elements.filter(isCut).map((element) => element.textContent);
    });
  return expect.poll(cutOff, POLL).toEqual([]);
}

test('the automatic update is stopped by keyboard', async () => {
  const { page, api } = workspace;
  await openScheduledTasks(page, 'compile');
  await (await page.waitForSelector(MENU_BUTTON))!.focus();
  await page.keyboard.press('ArrowDown');
  await hasFocus('[role="menuitem"]');
  // Tab leaves the menu without choosing anything: it closes, and its button has the focus again.
  await page.keyboard.press('Tab');
  await hasFocus(`${MENU_BUTTON}[aria-expanded="false"]`);

  await page.keyboard.press('Enter');
  await hasFocus('[role="menuitem"]');
  await page.keyboard.press('Enter');
  // The question opens with the focus on its text button. Tab moves on to the one that confirms,
  // so an Enter pressed too often doesn't stop the update.
  await hasFocus('.kx-task-confirm .ant-btn-text');
  await page.keyboard.press('Tab');
  await page.keyboard.press('Enter');
  await page.waitForSelector('::-p-text(已关闭自动更新)');
  await page.waitForSelector('.kx-task-confirm', { hidden: true });
  await hasFocus(MENU_BUTTON);
  expect(await api.result('GET', `/api/v1/compile/config?compile_name=${WIKI}`)).toMatchObject({
    auto_update: false,
  });
});

test('Escape closes a run, then the drawer, and the focus returns each time', async () => {
  const { page } = workspace;
  await openCompileTask(page, WIKI);
  await openRun(page, '失败');
  await page.waitForSelector(`${RUN_DIALOG} [role="alert"]::-p-text(A source could not be read)`);
  await page.keyboard.press('Escape');
  await hasFocus('.ant-drawer-open .kx-execution-history__links button');
  await page.keyboard.press('Escape');
  await page.waitForSelector('.ant-drawer', { hidden: true });
  await hasFocus('.kx-compile-list td:first-child button');
});

test.each([
  ['zh-CN', 'dark'],
  ['en-US', 'light'],
] as const)('the list, the drawer and a run fit the smallest window in %s, %s', async (language, theme) => {
  const { page, call } = workspace;
  await call('preferences.update', { language, theme });
  // The size is set before the reload, so the page is laid out for it from the start.
  await page.setViewport({ width: 1024, height: 640 });
  await page.reload();
  await openScheduledTasks(page, 'compile');
  await expectWhole('.kx-compile-list__actions, .kx-compile-list .ant-table-row > :first-child');

  await openCompileTask(page, WIKI);
  await expectWhole(`${DRAWER} :is(h2, header button, .ant-table-content, th, .ant-table-row > td, nav)`);

  await openRun(page, '定时更新');
  await page.waitForSelector(`${RUN_DIALOG} ::-p-text(回滚至此版本)`);
  await expectWhole(`${RUN_DIALOG}, ${RUN_DIALOG} :is(dd, .kx-execution__outputs)`);
  expect(workspace.problems).toEqual([]);
});
