import { beforeAll, beforeEach, expect, test } from 'vitest';
import { workbook } from '../../sample-server/content/documents/workbook';
import { sample } from '../documents/testing/crafted-documents';
import { browserPage } from '../file-browser/testing/browser-page';
import { BOT_MODE, conversationDriver, INPUT } from '../testing/conversation-driver';
import { pressWith } from '../testing/press-with';
import { openFile } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const FOLDER = 'halvet://resources/keys';
const PATIENT = { timeout: 15_000 };

const repeat = <T>(count: number, create: (index: number) => T) =>
  Array.from({ length: count }, (_, index) => create(index));
const numbered = (count: number) => repeat(count, (index) => `fare ${index}`).join('\n');
const json = JSON.stringify(
  repeat(200, (id) => ({ a: { b: { c: { d: `fare ${id}` } } } })),
  null,
  1,
);

const files = {
  'fares.ts': numbered(1500),
  'fares.json': json,
  'fares.html': '<p>First <b>fare</b></p><script>1</script><ul><li>Last</ul>',
  'fares.diff': `--- a\n+++ b\n@@ -0,0 +1,900 @@\n+${numbered(900).replaceAll('\n', '\n+')}\n`,
  'fares.xlsx': workbook([
    { name: 'One', columns: [12], rows: repeat(300, (row) => [`fare ${row}`]) },
    { name: 'Two', columns: [12], rows: [['last one']] },
  ]),
  'report.pdf': sample('report.pdf'),
  'slides.pptx': sample('slides.pptx'),
  'draft.txt': numbered(2500),
};

const workspace = sharedWorkspace({
  server: {
    content: Object.entries(files).map(([name, content]) => ({ uri: `${FOLDER}/${name}`, content })),
  },
});
const open = (name: string) => openFile(workspace.page, `${FOLDER}/${name}`);

beforeAll(() =>
  workspace.browser
    .defaultBrowserContext()
    .overridePermissions(new URL(workspace.page.url()).origin, [
      'clipboard-read',
      'clipboard-sanitized-write',
    ]),
);

beforeEach(() => workspace.page.keyboard.press('Escape'));

async function find(text: string): Promise<void> {
  await pressWith(workspace.page, 'Control', 'f');
  await workspace.page.keyboard.sendCharacter(text);
}

async function copyAll(): Promise<void> {
  const { keyboard } = workspace.page;
  await keyboard.down('Control');
  await keyboard.press('a', { commands: ['selectAll'] });
  await keyboard.press('c', { commands: ['copy'] });
  await keyboard.up('Control');
}
const copied = () => workspace.page.evaluate(() => navigator.clipboard.readText());

test.each([
  ['fares.ts', 'fare 1499', /^fare 0\nfare 1\n.*\nfare 1499$/s, 'mark.is-current'],
  ['fares.json', 'fare 199', /^\[\n \{\n {2}"a".*"fare 199".*\]$/s, '.is-current'],
  ['fares.diff', 'fare 899', /^--- a\n.*\+fare 899\n$/s, 'mark.is-current'],
  ['fares.xlsx', 'last one', /^fare 0\nfare 1\n.*\nfare 299$/s, '[id^="univer-sheet-main"]'],
  ['report.pdf', 'two customers', /^季度报告.*三个新市场。$/s, '.highlight.selected'],
  ['slides.pptx', 'topic 10', /^季度回顾.*Topic 10$/s, '[data-file-viewer-slide-index="9"]'],
])('%s is copied whole and searched to its end after a click in the tree', async (name, text, all, hit) => {
  const { page } = workspace;
  await open(name);
  await copyAll();
  await expect.poll(copied, PATIENT).toMatch(all);
  await find(text);
  await page.waitForSelector('[class$="__search-count"]::-p-text("1/1")');
  await expect
    .poll(async () => (await page.$(`[data-agentic-file-viewer] ${hit}`))?.isIntersectingViewport(), PATIENT)
    .toBe(true);
});

test('an HTML page is copied as text', async () => {
  await open('fares.html');
  await copyAll();
  await expect.poll(copied, PATIENT).toBe('First fare\nLast');
});

test('the editor has a search of its own', async () => {
  const { page } = workspace;
  await open('draft.txt');
  await browserPage(workspace).press('编辑');
  await page.waitForSelector('.cm-content');
  await find('');
  await page.keyboard.type('fare 2499\n');
  await page.waitForSelector('.cm-searchMatch-selected ::-p-text(fare 2499)');
  await page.keyboard.press('Escape');
  await page.waitForSelector('.cm-search', { hidden: true });
  await browserPage(workspace).press('取消');
});

test('after a click in the conversation the keys stay with the browser', async () => {
  const { page } = workspace;
  await open('report.pdf');
  await conversationDriver(workspace).click(BOT_MODE);
  await conversationDriver(workspace).click(INPUT);
  await page.evaluate(() =>
    addEventListener('keydown', (event) => {
      if (event.key === 'f') document.title = event.defaultPrevented ? 'taken' : 'left';
    }),
  );
  await pressWith(page, 'Control', 'f');
  await expect.poll(() => page.title()).toBe('left');
  expect(await page.$('[class$="__search-panel"]')).toBeNull();
});
