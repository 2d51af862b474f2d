import { afterEach, expect, test } from 'vitest';
import { pressWith } from '../testing/press-with';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ withPolicy: true });
const BLOCK = '.drux-agentic-file-viewer';
const PATIENT = { timeout: 20_000 };

afterEach(() => expect(gallery.problems.splice(0)).toEqual([]));

const find = async (selector: string) => (await gallery.page.waitForSelector(selector))!;
const click = (selector: string) => gallery.page.locator(selector).click();

async function open(fileName: string, example = 'Continuous'): Promise<void> {
  await gallery.show('document-viewers', { language: 'en-US', example });
  await click(`.viewer-example__files [title="${fileName}"]`);
  await find(`[data-file-name="${fileName}"] ${BLOCK}__render-content:not([inert])`);
}

async function openPatch(text: string): Promise<void> {
  await open('review.diff');
  await (await find('.viewer-example input[type="file"]')).evaluate((input, content) => {
    const transfer = new DataTransfer();
    transfer.items.add(new File([content], 'own.diff'));
    (input as HTMLInputElement).files = transfer.files;
    input.dispatchEvent(new Event('change', { bubbles: true }));
  }, text);
  await find(`[data-file-name="own.diff"] ${BLOCK}__render-content:not([inert])`);
}

async function search(query: string, count: string): Promise<void> {
  await click(`${BLOCK}__search-trigger`);
  await (await find(`${BLOCK}__search-input`)).focus();
  await gallery.page.keyboard.sendCharacter(query);
  await find(`${BLOCK}__search-count::-p-text("${count}")`);
}

/** Selects from the start of one element's text to the end of another's. */
async function select(from: string, to = from): Promise<void> {
  await (await find(from)).evaluate(
    (start, end) => {
      const textOf = (element: Element) => document.createTreeWalker(element, NodeFilter.SHOW_TEXT);
      const last = textOf(end).lastChild() as Text;
      getSelection()!.setBaseAndExtent(textOf(start).firstChild()!, 0, last, last.length);
    },
    await find(to),
  );
}

const selection = () => gallery.page.$eval('output', (output) => JSON.parse(output.textContent || 'null'));
const expectSelection = (payload: object) => expect.poll(selection, PATIENT).toMatchObject(payload);

const expectHighlighted = (texts: string[]) =>
  expect
    .poll(
      () => gallery.page.evaluate(() => [...CSS.highlights].flatMap(([, ranges]) => [...ranges].map(String))),
      PATIENT,
    )
    .toEqual(texts);

const expectInView = (selector: string) =>
  expect.poll(async () => (await find(selector)).isIntersectingViewport(), PATIENT).toBe(true);

test('diff: search leads to another file; lines are selected by number and text across columns', async () => {
  const { page } = gallery;
  await open('review.diff');
  await search('math.round', '1/1');
  await expectInView('mark.is-current');
  await expectHighlighted([expect.stringContaining('对外调用'), 'export interface Backoff {']);

  await click('[aria-label="Select line New version 13"]');
  await pressWith(page, 'Shift', 'ArrowDown');
  await expectSelection({ anchor: { kind: 'lines', side: 'new', startLine: 13, endLine: 14 } });
  expect(await page.$$('.is-selected')).toHaveLength(2);

  await select('[data-old-line="8"]', '[data-new-line="1"]');
  await expectSelection({ anchor: { kind: 'patch' } });
  await click('::-p-text(Split)');
  await select('[data-diff-side="old"][data-old-line="12"]', '[data-diff-side="new"][data-new-line="1"]');
  await expectSelection({ anchor: { kind: 'ranges' }, segments: [{ side: 'old' }, { side: 'new' }] });
  await click(`${BLOCK}-diff__hunk`);
  await expect.poll(selection, PATIENT).toBeNull();
});

test('diff: Tab reaches the numbers of both sides, and a copy holds the lines alone', async () => {
  const { page } = gallery;
  await openPatch('--- a\n+++ a\n@@ -1,2 +1,2 @@\n-old\n+new\n same\n');
  await (await find('[aria-label="Select line Old version 1"]')).focus();
  await page.keyboard.press('Tab');
  await find('[aria-label="Select line New version 1"]:focus');
  await pressWith(page, 'Shift', 'ArrowDown');
  const copied = await page.evaluate(() => {
    const clipboardData = new DataTransfer();
    document.dispatchEvent(new ClipboardEvent('copy', { clipboardData }));
    return clipboardData.getData('text/plain');
  });
  expect(copied).toBe('new\nsame');
});

test('diff: changing the layout keeps the reading position', async () => {
  const lines = Array.from({ length: 500 }, (_, index) => `-old ${index}\n+new ${index}\n same\n`);
  await openPatch(`--- a\n+++ a\n@@ -1,1000 +1,1000 @@\n${lines.join('')}`);
  await (await find('[data-new-line="601"]')).evaluate(async (line) => {
    const scrolled = new Promise((resolve) => addEventListener('scroll', resolve, { capture: true }));
    line.scrollIntoView({ block: 'center' });
    await scrolled;
  });
  await click('::-p-text(Split)');
  await expectInView('[data-diff-side="new"][data-new-line="601"]');
});

test('a version comparison of 3,000 lines is drawn as a diff', async () => {
  await gallery.show('document-viewers', { example: 'Version comparison' });
  // Marks inside lines have a time budget, so a busy machine may skip those near the end.
  await find('.is-insert [data-new-line="2904"]');
  await find('[data-new-line="3000"]');
});

test('PDF: annotation, selection, search and minimap', async () => {
  await open('report.pdf');
  await find(`${BLOCK}-pdf__annotation`);
  await select('.textLayer ::-p-text(季度报告)');
  await expectSelection({ type: 'pdf-text', ranges: [{ page: 1, start: 0, end: 4, text: '季度报告' }] });
  await search('two customers', '1/1');
  await expectInView('.highlight.selected');
  await click('[aria-label="Page 3"]');
  await expectInView('.textLayer ::-p-text(下季度)');
  await find('[aria-label="Page 3"][aria-current] canvas');
});

test('PDF: a typed zoom is clamped; small wheel steps add up; two fingers zoom', async () => {
  const { page } = gallery;
  await open('report.pdf');
  const field = await find('[aria-label="Zoom percentage"]');
  const zoom = () => field.evaluate((input) => Number((input as HTMLInputElement).value));
  await field.focus();
  await page.keyboard.type('1\n');
  await expect.poll(zoom, PATIENT).toBe(10);

  const viewport = await find(`${BLOCK}-pdf__viewport`);
  await viewport.evaluate((element) => {
    for (let step = 0; step < 70; step++) {
      element.dispatchEvent(new WheelEvent('wheel', { ctrlKey: true, deltaY: -1 }));
    }
  });
  await expect.poll(zoom, PATIENT).toBeCloseTo(20, 0);

  const { x, y } = (await viewport.boundingBox())!;
  await page.touchscreen.touchStart(x + 100, y + 100);
  const finger = await page.touchscreen.touchStart(x + 150, y + 100);
  for (const distance of [100, 150, 200, 250]) await finger.move(x + 100 + distance, y + 100);
  await finger.end();
  await page.touchscreen.touchEnd();
  await expect.poll(zoom, PATIENT).toBeGreaterThan(30);
});

test('Word: annotation and selection in both modes; zooming keeps the page', async () => {
  await open('report.docx');
  await expectHighlighted(['季度报告']);
  await click('[aria-label="Page 2"]');
  const sentence = `${BLOCK}-word__layout >>> span::-p-text(two customers)`;
  await expectInView(sentence);
  await select(sentence);
  await expectSelection({ text: 'Revenue depends on two customers.', viewMode: 'layout' });
  await click('[aria-label="Zoom out"]');
  await find('[aria-label="Page 2"][aria-current]');

  await click('::-p-text(Reading)');
  await select(`${BLOCK}-word__reading >>> p::-p-text(two customers)`);
  await expectSelection({ viewMode: 'reading', context: { heading: '风险 Risks' } });
  await expectHighlighted(['季度报告']);
});

test('slides: annotation, minimap, a selection with its table cell, and zooming keeps the slide', async () => {
  await open('slides.pptx');
  await find(`${BLOCK}-pptx__annotation`);
  await click('[aria-label="Slide 2"]');
  await select('[data-file-viewer-slide-index="1"] ::-p-text(二季度)');
  await expectSelection({ slideNumber: 2, shape: { kind: 'table-cell' }, source: { row: 2, col: 0 } });
  await click('[aria-label="Slide 8"]');
  for (let step = 0; step < 2; step++) await click('[aria-label="Zoom out"]');
  await expectInView('[data-file-viewer-slide-index="7"] ::-p-text(Topic 8)');
});

test.each([
  ['report.pdf', '.textLayer ::-p-text(two customers)'],
  ['report.docx', '>>> span::-p-text(two customers)'],
  ['slides.pptx', '::-p-text(收入与成本)'],
])('%s turns page by page', async (name, onSecondPage) => {
  await open(name, 'Page by page');
  await click(`${BLOCK}__pagination [class*="-next"]`);
  await expectInView(`.viewer-example__frame ${onSecondPage}`);
});

test('table: a click on a row header and another sheet are reported', async () => {
  await open('figures.xlsx');
  await (await find('canvas[id^="univer-sheet-main"]')).click({ offset: { x: 20, y: 85 } });
  await expectSelection({ sheetName: '收入', ranges: [{ rangeType: 'row' }] });
  await click('::-p-text(备注)');
  await expectSelection({ sheetId: 'sheet-2', ranges: [{ rangeType: 'normal', r1: 0, c1: 0 }] });
});

test('a text has a tooltip only when it is cut off', async () => {
  await gallery.show('document-viewers', { example: 'Ellipsis' });
  await gallery.page.hover('::-p-text(Too long)');
  await find('[role="tooltip"] ::-p-text(Too long)');
  await gallery.page.hover('::-p-text(Fits)');
  await gallery.page.waitForSelector('[role="tooltip"]', { hidden: true });
});
