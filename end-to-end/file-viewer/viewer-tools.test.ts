import { afterEach, expect, test } from 'vitest';
import { pressWith } from '../testing/press-with';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ withPolicy: true });
const BLOCK = '.drux-agentic-file-viewer';

afterEach(() => expect(gallery.problems).toEqual([]));

async function open(fileName: string): Promise<void> {
  const { page } = gallery;
  await gallery.show('text-and-media-viewers', {
    language: 'en-US',
    example: 'With toolbar, annotations and selections',
  });
  await page.locator(`.viewer-example__files [title="${fileName}"]`).click();
  await page.waitForSelector(`[data-file-name="${fileName}"] ${BLOCK}__render-content:not([inert])`);
}

async function search(query: string, count: string): Promise<void> {
  const { page } = gallery;
  await page.waitForSelector(`${BLOCK}__search-trigger`);
  await pressWith(page, 'Control', 'f');
  await page.keyboard.sendCharacter(query);
  await page.waitForSelector(`${BLOCK}__search-count::-p-text("${count}")`);
}

const selection = () => gallery.page.$eval('output', (output) => JSON.parse(output.textContent || 'null'));

/** The text under the highlights whose name contains `kind`. Runs in the page or in a frame. */
const highlighted = (kind: string) =>
  [...CSS.highlights]
    .filter(([name]) => name.includes(kind))
    .flatMap(([, ranges]) => [...ranges].map(String));

const boxOf = async (selector: string) =>
  (await (await gallery.page.waitForSelector(selector))!.boundingBox())!;

test('code: a hit far down is scrolled to and coloured by the worker; Escape ends the search', async () => {
  const { page } = gallery;
  await open('fares.ts');
  await expect.poll(() => page.evaluate(highlighted, 'annotation')).toEqual(['Returns the fare']);
  await search('FARE290', '1/1');
  const hit = await page.waitForSelector('.token.function mark.is-current');
  expect(await hit!.isIntersectingViewport()).toBe(true);
  await page.keyboard.press('Escape');
  await page.waitForSelector('mark', { hidden: true });

  await page.locator('[title="ferries.log"]').click();
  await expect.poll(() => page.workers().length, { timeout: 10_000 }).toBe(0);
});

test('text: a triple click is reported as source positions', async () => {
  await open('ferries.log');
  await gallery.page.click('[data-line="2"] [data-source-start]', { count: 3 });
  await expect.poll(selection).toMatchObject({ type: 'source', start: { line: 2, column: 1 } });
  expect((await selection()).text.trim()).toBe('08:1 ferry 1 left pier 1');
});

test('markdown: the search goes on in the source view', async () => {
  const { page } = gallery;
  await open('guide.md');
  await search('ferry', '1/2');
  await expect.poll(() => page.evaluate(highlighted, '-all')).toEqual(['ferry', 'ferry']);
  await page.locator(`${BLOCK}__view-mode-label::-p-text(Code)`).click();
  await page.waitForSelector('[data-line="3"] mark.is-current');
  expect(await page.evaluate(() => CSS.highlights.size)).toBe(0);
});

test('JSON Lines: a hit turns to its record and unfolds; a second click on a key clears the selection', async () => {
  const { page } = gallery;
  await open('routes.jsonl');
  await search('rook', '1/3');
  await page.keyboard.press('Enter');
  const key = '.is-current[data-json-path="[1].stops[0].name"] [data-selection-target="key"]';
  await page.locator(key).click();
  await expect.poll(selection).toMatchObject({ type: 'json-entry', key: 'name', value: 'Rook Island' });
  await page.locator(key).click();
  await expect.poll(selection).toBeNull();
  // The file has three lines, so these numbers are the rows'.
  await page.waitForSelector(`${BLOCK}-json__line-number::-p-text("5")`);
});

test('JSON Lines: the keyboard focus stays on the pager at the last record', async () => {
  const { page } = gallery;
  await open('routes.jsonl');
  await page.focus('button::-p-text(Next record)');
  for (let press = 0; press < 3; press++) await page.keyboard.press('Enter');
  await page.waitForSelector(`${BLOCK}-json__pager ::-p-text("3 / 3")`);
  await page.waitForSelector('button[aria-disabled="true"]:focus');
});

test('Escape closes the search first, and then leaves fullscreen', async () => {
  const { page } = gallery;
  await open('ferries.log');
  await page.locator('[aria-label="Enter fullscreen"]').click();
  await search('ferry 199', '1/1');
  await page.keyboard.press('Escape');
  await page.waitForSelector(`${BLOCK}__search-panel`, { hidden: true });
  expect(await boxOf('.is-fullscreen')).toMatchObject({ x: 0, y: 0, width: page.viewport()!.width });
  await page.keyboard.press('Escape');
  await page.waitForSelector('.is-fullscreen', { hidden: true });
});

test('a markdown document opens its links through the host, loads its picture, and speaks English', async () => {
  const { page } = gallery;
  await gallery.show('text-and-media-viewers', { language: 'en-US', example: 'Markdown document' });
  for (const name of ['fares', 'timetable']) {
    await page.locator(`a::-p-text(${name})`).click();
    await page.waitForSelector(`output::-p-text("halvet://resources/${name}.md")`);
  }
  await page.waitForSelector(`${BLOCK}-markdown ::-p-text(Diagram)`);

  await page.locator('img[src^="blob:"]').click();
  await page.waitForSelector('[class*="image-preview-img"]', { visible: true });
  await page.keyboard.press('Escape');
  await page.waitForSelector('[class*="image-preview-img"]', { hidden: true });

  await page.locator('a::-p-text(退款)').click();
  const heading = await page.waitForSelector('h2::-p-text(退款)');
  await expect.poll(() => heading!.isIntersectingViewport(), { timeout: 10_000 }).toBe(true);

  await page.locator('[title="Source"]').click();
  await page.waitForSelector('[data-source-start] ::-p-text(pictures/pier.svg)');
});

test('HTML: the content policy lets the bridge paint annotations and report selections, and no token is forged', async () => {
  await open('guide.html');
  const frame = await (await gallery.page.waitForSelector('iframe[sandbox="allow-scripts"]'))!.contentFrame();
  await expect
    .poll(() => frame.evaluate(highlighted, 'annotation'), { timeout: 10_000 })
    .toEqual(['first ferry']);
  await gallery.page.evaluate(() =>
    addEventListener('message', (event) => Object.assign(window, { lastMessage: event })),
  );
  await frame.$eval('h1', (heading) => getSelection()?.selectAllChildren(heading));
  await expect
    .poll(selection)
    .toMatchObject({ text: 'Harbour guide', anchor: { xpath: './h1[1]', endOffset: 13 } });

  await gallery.page.evaluate(() => {
    const { source, data }: MessageEvent = Reflect.get(window, 'lastMessage');
    const forged = { ...data, token: 'other', payload: { ...data.payload, text: 'Forged' } };
    dispatchEvent(new MessageEvent('message', { source, data: forged }));
  });
  expect(await selection()).toMatchObject({ text: 'Harbour guide' });
});

test('image: a drag adds a region, and a click on it removes it', async () => {
  const { page } = gallery;
  await open('harbour.svg');
  await page.locator('button::-p-text(Region select)').click();
  const { x, y } = await boxOf('[data-selection-overlay]');
  await page.mouse.move(x + 320, y + 200);
  await page.mouse.down();
  await page.mouse.move(x + 160, y + 100);
  await page.mouse.up();
  const quarter = expect.closeTo(0.25, 1);
  await expect
    .poll(selection)
    .toMatchObject({ naturalWidth: 640, regions: [{ x: quarter, y: quarter, width: quarter }] });
  await page.click('[data-selection-region="0"]');
  await expect.poll(selection).toBeNull();
});

test('audio: overlapping ranges merge, and switching the tool off clears them', async () => {
  const { page } = gallery;
  await open('horn.wav');
  await page.locator('button::-p-text(Range select)').click();
  const { x, y, width } = await boxOf('[data-selection-rail]');
  for (const share of [0.1, 0.5, 0.8, 0.3]) await page.mouse.click(x + width * share, y + 10);
  await expect
    .poll(selection)
    .toMatchObject({ ranges: [{ start: expect.closeTo(1, 1), end: expect.closeTo(8, 1) }] });
  await page.locator('button::-p-text(Range select)').click();
  await expect.poll(selection).toBeNull();
});
