import { afterEach, expect, test } from 'vitest';
import { clickRow, openFile, revealRow, SHOWN_LAYER } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const FOLDER = 'halvet://resources/long';
const PATIENT = { timeout: 30_000 };

const repeat = (count: number, line: (number: number) => string) =>
  Array.from({ length: count }, (_, index) => line(index + 1)).join('\n');

const workspace = sharedWorkspace({
  server: {
    content: Object.entries({
      'fares.log': repeat(30_000, (number) => `fare ${number} paid`),
      'guide.md': `[down](#part-850)\n\n${repeat(900, (number) => `## Part ${number}\n\nText ${number}.\n`)}`,
      'tasks.log': repeat(3000, (number) => `fare ${number} paid`),
      'start.md': `[there](guide.md#part-800)`,
    }).map(([name, content]) => ({ uri: `${FOLDER}/${name}`, content })),
  },
});

afterEach(() => workspace.control.reset());

const isInView = async (text: string) =>
  (await workspace.page.$(`${SHOWN_LAYER} ::-p-text(${text})`))?.isIntersectingViewport();

test('the rest of a log arrives without moving the place or the selection', async () => {
  const { page, control } = workspace;
  await revealRow(page, `${FOLDER}/fares.log`);
  await control.addFault({ path: 'limit=-1', delayMs: 1500 });
  await openFile(page, `${FOLDER}/fares.log`);
  await page.waitForSelector(`${SHOWN_LAYER} [data-line="900"]`);
  await page.$eval(`${SHOWN_LAYER} [data-line="900"] [data-source-start]`, (row) => {
    row.scrollIntoView({ block: 'center' });
    getSelection()?.selectAllChildren(row);
  });
  const placeOfRow = () =>
    page.$eval(`${SHOWN_LAYER} [data-line="900"]`, (row) => row.getBoundingClientRect().top);
  const place = await placeOfRow();
  await page.waitForSelector(`${SHOWN_LAYER} [data-last-line="30000"]`);
  expect(await placeOfRow()).toBe(place);
  expect(await page.evaluate(() => String(getSelection()))).toBe('fare 900 paid');

  await page.click(`${SHOWN_LAYER} [data-line="900"]`);
  await page.keyboard.press('End');
  await page.waitForSelector(`${SHOWN_LAYER} [data-line="30000"]`);
});

test('a look at the tasks keeps the place in an unchanged file, and shows a changed one', async () => {
  const { page, control, api } = workspace;
  const uri = `${FOLDER}/tasks.log`;
  await openFile(page, uri);
  await page.waitForSelector(`${SHOWN_LAYER} [data-last-line="3000"]`);
  await page.$eval(`${SHOWN_LAYER} [data-first-line="901"]`, (lines) => lines.scrollIntoView());
  await expect.poll(() => isInView('fare 901 paid')).toBe(true);
  const lookAtTasks = async () => {
    for (const view of ['.kx-task-table', '.kx-file-browser']) {
      await page.locator('[data-action="workspace-task-management"]').click();
      await page.waitForSelector(view, { visible: true });
    }
  };
  await control.reset();
  await lookAtTasks();
  await expect.poll(() => control.requests('/fs/stat'), PATIENT).not.toEqual([]);
  // A read after the first look would have begun by now.
  await lookAtTasks();
  expect(await control.requests('/content/read')).toEqual([]);
  expect(await isInView('fare 901 paid')).toBe(true);

  await api.result('POST', '/api/v1/content/write', { uri, content: 'No fares', mode: 'replace' });
  await lookAtTasks();
  await page.waitForSelector(`${SHOWN_LAYER} ::-p-text(No fares)`);
});

test('a link and a search hit open a place behind the first lines', async () => {
  const { page, control } = workspace;
  await openFile(page, `${FOLDER}/start.md`);
  await control.addFault({ path: 'limit=-1', delayMs: 1500, times: 1 });
  await page.locator(`${SHOWN_LAYER} ::-p-text(there)`).click();
  await page.locator(`${SHOWN_LAYER} ::-p-text(down)`).click();
  await expect.poll(() => isInView('Part 850'), PATIENT).toBe(true);
  await openFile(page, `${FOLDER}/start.md`);
  await page.locator(`${SHOWN_LAYER} ::-p-text(there)`).click();
  await expect.poll(() => isInView('Part 800'), PATIENT).toBe(true);

  for (const text of ['fare 25000 paid', 'Text 700.']) {
    await page.locator('.kx-file-browser button::-p-text(搜索文件和内容)').click();
    await page.locator('.kx-file-browser-search__switch').click();
    await page.locator('.kx-file-browser-search__menu-item ::-p-text(grep)').click();
    await page.locator('.kx-file-browser-search__input').fill(text);
    await page.locator('.kx-file-browser-search__result').click();
    await expect.poll(() => isInView(text), PATIENT).toBe(true);
  }
});

test('a rest that comes after another file was opened changes nothing', async () => {
  const { page, control } = workspace;
  await control.addFault({ path: 'limit=-1', delayMs: 1000 });
  await openFile(page, `${FOLDER}/guide.md`);
  await clickRow(page, `${FOLDER}/start.md`);
  await page.waitForSelector(`${SHOWN_LAYER} ::-p-text(there)`);
  await page.waitForNetworkIdle({ idleTime: 1500, concurrency: 1 });
  expect(await page.$eval(SHOWN_LAYER, (layer) => layer.textContent)).toBe('there');
});
