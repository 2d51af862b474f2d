/*
 * Checks the import side of the scheduled-task page: changing a task's interval, and adding a git
 * source with daily sync. The first test makes the server fail twice in different ways and
 * compares the editor with the stored interval after the failures and again after the success. The
 * second follows a new import into the list, then follows a row's path into the file browser. Both
 * work on one shared workspace, whose control is reset before each test.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { importDriver } from '../import/testing/import-driver';
import { sharedWorkspace } from '../testing/shared-by-file';
import { openScheduledTasks } from './testing/open-scheduled-tasks';

const workspace = sharedWorkspace();
const EDITOR = '.kx-scheduled-sync';

/**
 * Finds a list row by any text in it, so it serves for a name as well as for an interval label.
 */
const row = (name: string) => `.kx-import-tasks tr[data-row-key]::-p-text(${name})`;
const confirm = () => workspace.page.locator(`${EDITOR} .ant-btn-primary:not(.ant-btn-loading)`).click();

async function storedInterval(name: string): Promise<number | undefined> {
  const watches: { path: string; watch_interval: number }[] = await workspace.api.result(
    'GET',
    '/api/v1/watches',
  );
  // Takes the first watch whose path contains the name, and gives undefined when there is none.
  return watches.find(({ path }) => path.includes(name))?.watch_interval;
}

beforeEach(() => workspace.control.reset());

afterEach(() => expect(workspace.problems).toEqual([]));

test('a task is set to 90 minutes, and only the server accepting it counts as success', async () => {
  const { page, control } = workspace;
  await openScheduledTasks(page);
  await page.locator('tr:has([data-platform="gitea"]) [aria-label="编辑定时周期"]').click();
  await page.locator(`${EDITOR} [role="spinbutton"]`).click({ count: 3 });
  await page.keyboard.type('90');
  await page.locator(`${EDITOR} .ant-select`).click();
  await page.locator('.ant-select-item[title="分钟"]').click();

  // Both faults share this pattern and are used up by one request, so the third attempt reaches
  // the real server.
  const patch = { method: 'PATCH', path: '/api/v1/watches/', times: 1 };
  // The refusal arrives with HTTP status 200, so the page has to look at the code in the body to
  // notice it.
  await control.addFault({
    ...patch,
    refuse: { status: 200, code: 'INVALID_ARGUMENT', message: 'Too frequent' },
  });
  await confirm();
  await page.waitForSelector('.ant-message-error ::-p-text(Too frequent)');
  await control.addFault({
    ...patch,
    answer: { headers: { 'content-type': 'text/html' }, body: '<html>Sign in</html>' },
  });
  await confirm();
  // The first toast may still be on screen, so the wait looks for one with a different text.
  await page.waitForFunction(() =>
    [...document.querySelectorAll('.ant-message-error')].some(
      (toast) => toast.textContent !== 'Too frequent',
    ),
  );
  // After both failures the editor is still open with the 90 minutes typed in, while the server
  // keeps the old 60.
  await page.waitForSelector(`${EDITOR} ::-p-text(每 90 分钟检查该资源)`, { visible: true });
  expect(await storedInterval('payments-api')).toBe(60);

  // The third attempt is submitted with Enter from the number field, not with the button.
  await page.locator(`${EDITOR} [role="spinbutton"]`).click();
  await page.keyboard.press('Enter');
  await page.waitForSelector(EDITOR, { hidden: true });
  await page.waitForSelector(row('同步周期 90 分钟'));
  expect(await storedInterval('payments-api')).toBe(90);
});

test('a git import with daily sync appears without a reload, and its path opens in the file browser', async () => {
  const { page } = workspace;
  const imports = importDriver(page);
  await openScheduledTasks(page);
  await page.waitForSelector(row('payments-api'));
  await page.locator('button::-p-text(新增数据源)').click();
  await page.locator('[data-import-item="remote-git"]').click();
  await imports.fill('远程资源地址', 'https://git.example/team/tides.git');
  await page.locator('.kx-import [role="switch"][aria-label="定时同步"]').click();
  await imports.click('添加并开启定时同步');
  await imports.waitForClose();

  await page.waitForSelector(row('tides'));
  // `$eval` reads the first match, so this also proves that the new import stands at the top.
  expect(await page.$eval('.kx-import-tasks tr[data-row-key]', (first) => first.textContent)).toMatch(
    /tides.*同步周期 1 天/,
  );

  await page.locator('.kx-import-tasks button::-p-text(halvet://resources/payments-api)').click();
  await page.waitForSelector(
    '.kx-file-browser [role="treeitem"][aria-selected="true"] ::-p-text(payments-api)',
  );
});
