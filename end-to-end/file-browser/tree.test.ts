import { beforeEach, expect, test } from 'vitest';
import { submitCommand } from '../console/testing/console-driver';
import { treeRow } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';
import { browserPage } from './testing/browser-page';

const LONG = 'halvet://resources/long';
const KEYS = 'halvet://resources/keys';
const TASKS = 'halvet://resources/tasks';
const numbered = (index: number) => `${LONG}/${String(index).padStart(3, '0')}`;

const workspace = sharedWorkspace({
  server: {
    content: [
      ...Array.from({ length: 450 }, (_, index) => ({
        uri: `${numbered(index)}/note.md`,
        content: '# Note',
      })),
      { uri: `${TASKS}/a.md`, content: 'Deleted by a task' },
      { uri: `${KEYS}/a-empty/`, content: '' },
      { uri: `${KEYS}/b.md`, content: '# Reached by keyboard' },
      { uri: 'halvet://resources/unreachable/a.md', content: 'a' },
      { uri: 'halvet://resources/chain/one/two/end.md', content: 'end' },
    ],
  },
});
const browser = browserPage(workspace);
const waitForRow = (uri: string, state = '') => workspace.page.waitForSelector(treeRow(uri) + state);

beforeEach(async () => {
  await workspace.control.reset();
  await workspace.page.reload();
});

test('a long directory loads in pages, and a refresh keeps every entry and every open folder', async () => {
  const { page, control } = workspace;
  const listings = async () =>
    (await control.requests('/fs/ls')).flatMap(({ query }) => (query.uri === LONG ? [query.offset] : []));
  const loadMore = () => page.locator(`${treeRow(`${LONG}::more`)} button`).click();
  await browser.open(LONG);
  await loadMore();
  await waitForRow(numbered(399));
  expect(await browser.focusedRow()).toBe(numbered(200));
  await loadMore();
  await waitForRow(numbered(449));
  // Each page begins with the last entry of the one before, to notice changes.
  expect(await listings()).toEqual(['0', '199', '399']);
  expect(await browser.focusedRow()).toBe(numbered(400));

  await browser.toggle(numbered(420));
  await waitForRow(`${numbered(420)}/note.md`);
  const removals = await page.evaluateHandle(() => {
    const seen = { count: 0 };
    new MutationObserver((changes) => {
      const removed = changes.flatMap((change) => [...change.removedNodes]);
      seen.count += removed.filter((node) => node instanceof HTMLDivElement).length;
    }).observe(document.querySelector('[role="tree"]')!, { childList: true, subtree: true });
    return seen;
  });
  await browser.refresh();
  expect(await listings()).toEqual(['0', '199', '399', '0', '199', '399']);
  expect(await page.$$eval(`[data-file-tree-row-id^="${LONG}/"]`, (rows) => rows.length)).toBe(451);
  expect(await removals.jsonValue()).toEqual({ count: 0 });

  // The rows of a long folder leave and come back in slices.
  const countRows = () => page.$$eval(`[data-file-tree-row-id^="${LONG}/"]`, (rows) => rows.length);
  await browser.toggle(LONG);
  await page.waitForSelector(treeRow(numbered(0)), { hidden: true });
  await expect.poll(countRows).toBe(0);
  await browser.toggle(LONG);
  await waitForRow(numbered(0));
  await expect.poll(countRows).toBe(451);
});

test('a folder shows what tasks have done to it once they have ended, and the preview that its file is gone', async () => {
  const { page } = workspace;
  await workspace.control.post('/tasks', { stageMs: 300 });
  await browser.open(`${TASKS}/a.md`);
  await browser.waitForText('Deleted by a task');
  await submitCommand(page, `kx add-resource https://example.com/b.html --to ${TASKS}/b`);
  await waitForRow(`${TASKS}/b`);
  await submitCommand(page, `kx rm ${TASKS}/a.md`);
  await page.waitForSelector(treeRow(`${TASKS}/a.md`), { hidden: true });
  await browser.waitForText('此文件或目录不存在');
});

test('the keyboard opens folders, passes over an empty one, selects, and leaves the tree with one Tab', async () => {
  const { keyboard } = workspace.page;
  await browser.open(KEYS);
  await waitForRow(`${KEYS}/b.md`);
  await keyboard.press('ArrowDown');
  await keyboard.press('ArrowRight');
  await waitForRow(`${KEYS}/a-empty::empty`);
  await keyboard.press('ArrowDown');
  expect(await browser.focusedRow()).toBe(`${KEYS}/b.md`);
  await keyboard.press('Enter');
  await browser.waitForText('Reached by keyboard');
  await keyboard.press('ArrowUp');
  await keyboard.press('ArrowLeft');
  await waitForRow(`${KEYS}/a-empty`, '[aria-expanded="false"]');
  await keyboard.press('Tab');
  expect(await browser.focusedRow()).toBeNull();
});

test('a folder that fails to load shows one error row, whose retry brings the entries', async () => {
  const uri = 'halvet://resources/unreachable';
  await browser.open('halvet://resources');
  await waitForRow(uri);
  await workspace.control.addFault({ path: '/fs/ls', cutAfter: 0 });
  await browser.toggle(uri);
  await waitForRow(`${uri}::error`);
  expect(await workspace.page.$$('.kx-file-browser [role="alert"]')).toHaveLength(1);
  await workspace.control.reset();
  await browser.press('重试');
  await waitForRow(`${uri}/a.md`);
});

test('opening a folder also opens the chain of single folders inside it', async () => {
  await browser.open('halvet://resources');
  await browser.toggle('halvet://resources/chain');
  await waitForRow('halvet://resources/chain/one/two/end.md');
});

test('a narrow browser puts the tree above the preview, and a wide one gets its earlier width back', async () => {
  const { page } = workspace;
  const setWidth = (width: number) =>
    page.$eval(
      '.kx-file-browser',
      (root, px) => (root as HTMLElement).style.setProperty('max-width', `${px}px`),
      width,
    );
  const boxOf = async (part: string) => (await (await page.$(`.kx-file-browser__${part}`))!.boundingBox())!;
  await page.waitForSelector('.kx-file-browser__resizer');
  await page.focus('.kx-file-browser__resizer');
  await page.keyboard.press('ArrowRight');
  await page.waitForSelector('.kx-file-browser__resizer[aria-valuenow="368"]');

  await setWidth(520);
  await page.waitForSelector('.kx-file-browser--stacked');
  const tree = await boxOf('tree');
  expect(await boxOf('preview')).toMatchObject({ x: tree.x, y: tree.y + tree.height, width: 520 });
  await browser.waitForText('从上方选中一个文件预览');
  await page.focus('.kx-file-browser__resizer[aria-orientation="horizontal"]');
  await page.keyboard.press('ArrowDown');
  await expect.poll(async () => (await boxOf('tree')).height).toBe(tree.height + 16);

  await setWidth(800);
  await page.waitForSelector('.kx-file-browser__resizer[aria-orientation="vertical"]');
  expect((await boxOf('tree')).width).toBe(369);
  await page.reload();
  await page.waitForSelector('.kx-file-browser__resizer[aria-valuenow="368"]');
  expect(workspace.problems.filter((problem) => !problem.includes('Failed to load resource'))).toEqual([]);
});
