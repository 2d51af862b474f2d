import { expect, test } from 'vitest';
import { previewOutcome, SHOWN_LAYER } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const FOLDER = 'halvet://resources/hits';
const PATIENT = { timeout: 30_000 };
const LONG_LINE = '.'.repeat(800);

const lines = (count: number, line: (number: number) => string) =>
  Array.from({ length: count }, (_, index) => line(index + 1)).join('\n');

const files = {
  'fares.json': `[\n${lines(900, (number) => `{"fare": ${number}, "pier": [1, 2]},`)}\n0]`,
  'fares.jsonl': lines(900, (number) => `{"fare": ${number}}`),
  'fares.html': `<!doctype html>\n${lines(900, (number) => `<p title="fare ${number}">Pier</p>`)}`,
  'fares.diff': `--- a\n+++ b\n@@ -0,0 +1,900 @@\n${lines(900, (number) => `+fare ${number};`)}\n`,
  'fares.md': `${lines(900, (number) => `Pier ${number}\n`)}\n<!-- fares of May -->\n`,
  'fares.log': lines(12_000, (number) => `fare ${number} ${LONG_LINE}`),
};

const workspace = sharedWorkspace({
  server: {
    content: Object.entries(files).map(([name, content]) => ({ uri: `${FOLDER}/${name}`, content })),
  },
});

async function openHit(text: string): Promise<void> {
  const { page } = workspace;
  await page.locator('.kx-file-browser button::-p-text(搜索文件和内容)').click();
  await page.locator('.kx-file-browser-search__switch').click();
  await page.locator('.kx-file-browser-search__menu-item ::-p-text(grep)').click();
  await page.locator('.kx-file-browser-search__input').fill(text);
  await page.locator('.kx-file-browser-search__result').click();
  await page.waitForSelector('.kx-file-browser-search', { hidden: true });
}

const isInView = async (text: string) =>
  (await workspace.page.$(`${SHOWN_LAYER} ::-p-text(${text})`))?.isIntersectingViewport();

test.each([
  ['fares.json', '"fare": 700,', '"fare": 20,'],
  ['fares.jsonl', '"fare": 800}', '"fare": 20}'],
  ['fares.html', 'fare 750"', 'fare 20"'],
  ['fares.diff', 'fare 850;', 'fare 20;'],
  ['fares.md', 'Pier 444', 'fares of May'],
])('a hit in %s opens at its line, also when the file is open', async (name, first, second) => {
  for (const text of [first, second]) {
    await openHit(text);
    await expect.poll(() => isInView(text), PATIENT).toBe(true);
  }
  expect(await previewOutcome(workspace.page, `${FOLDER}/${name}`)).toBe('ready');
});

test('a hit in a file that is being edited scrolls its editor', async () => {
  const { page } = workspace;
  await openHit('Pier 20');
  await page.locator('button::-p-text(编辑), button[aria-label="编辑"]').click();
  await page.waitForSelector('.cm-content');
  await openHit('Pier 777');
  await expect.poll(() => isInView('Pier 777'), PATIENT).toBe(true);
  expect(await page.$('.cm-content')).not.toBeNull();
  await page.locator('button::-p-text(取消)').click();
});

test('a line behind the part that is shown is named, and shown once the rest is read', async () => {
  const { page } = workspace;
  await openHit('fare 11000 ');
  await page.waitForSelector('::-p-text(第 11,000 行在已显示的部分之后)');
  await page.locator('.kx-file-preview__notice button').click();
  await expect.poll(() => isInView('fare 11000 '), PATIENT).toBe(true);
  expect(await page.$('.kx-file-preview__notice')).toBeNull();
});
