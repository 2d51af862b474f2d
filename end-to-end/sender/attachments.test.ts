/*
 * Tests the message sender's attachments, queue, parameters and quotes in the component gallery.
 * Each test opens an example afresh, acts with real mouse, keyboard or file-drag input, and reads
 * the outcome from the page. `centreOf` supplies the coordinates for `drag` and for the drag
 * events sent through the DevTools protocol, while `pressUntil` handles keyboard sorting. Sorting,
 * decoding and playback take time, so results are mostly polled or waited for.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, expect, test } from 'vitest';
import { GALLERY_FOLDER } from '../../scripts/build-folder.js';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ withPolicy: true });
afterEach(() => expect(gallery.problems).toEqual([]));

const PATIENT = { timeout: 20_000 };
const HEIC = join(
  import.meta.dirname,
  '../../sample-server/content/files/resources/harbour-photos/pier-1-noon.heic',
);
const TIFF = join(import.meta.dirname, 'gradient.tiff');
const PDF = join(
  import.meta.dirname,
  '../../sample-server/content/files/resources/handbook/乘船安全须知.pdf',
);

/**
 * Shortens the queue to one string made of the first character of each title, so an order can be
 * compared at a glance.
 */
const queueOrder = () =>
  gallery.page.$$eval('[role=listitem] [title]', (rows) => rows.map((row) => row.textContent[0]).join(''));
/**
 * Reads the labels of the first three tiles, so a fourth tile does not appear in the result.
 */
const tileOrder = () =>
  gallery.page.$$eval('[data-uploader-uid] button:first-child', (tiles) =>
    tiles.map((tile) => tile.ariaLabel).slice(0, 3),
  );
const announcement = () => gallery.page.$eval('[aria-live=assertive]', (region) => region.textContent);

async function centreOf(selector: string) {
  // The coordinates are a snapshot: they have to be measured again if the layout moves.
  const box = (await (await gallery.page.waitForSelector(selector))!.boundingBox())!;
  return { x: box.x + box.width / 2, y: box.y + box.height / 2 };
}

async function drag(
  from: { x: number; y: number },
  to: { x: number; y: number },
  landed: () => Promise<unknown>,
) {
  const { mouse } = gallery.page;
  await mouse.move(from.x, from.y);
  await mouse.down();
  // The move is split into 12 steps, so the page sees a continuous drag and not one jump.
  await mouse.move(to.x, to.y, { steps: 12 });
  // The button is released only after the page shows that it has registered the target; an earlier
  // release could drop the item elsewhere.
  await landed();
  await mouse.up();
}

/** The sorting library listens for arrow keys only a moment after the pick-up, so the key is repeated. */
async function pressUntil(key: 'ArrowDown' | 'ArrowRight', hasMoved: () => boolean) {
  const press = async () => {
    await gallery.page.keyboard.press(key);
    // `hasMoved` runs in the browser and therefore cannot use variables from the test. A timeout
    // becomes false instead of an error, which makes the poll press the key again; success stops
    // it, so the item does not move further.
    return gallery.page.waitForFunction(hasMoved, { timeout: 3000 }).then(
      () => true,
      () => false,
    );
  };
  await expect.poll(press, PATIENT).toBe(true);
}

test('Three waiting messages are reordered by mouse and by keyboard', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Queue' });
  const reachesThird = () => expect.poll(announcement, PATIENT).toBe('消息移至第 3 位，共 3 条。');
  await drag(
    await centreOf('[aria-label="拖动排序 1"]'),
    await centreOf('[aria-label="拖动排序 3"]'),
    reachesThird,
  );
  // The queue starts as 先, 再, 最. Moving the first message to third place gives 再最先.
  await expect.poll(queueOrder, PATIENT).toBe('再最先');

  await gallery.show('sender-attachments', { example: 'Queue' });
  await page.focus('[aria-label="拖动排序 1"]');
  await page.keyboard.press('Space');
  await page.waitForSelector('[class$=item-dragging]');
  // One step down from the same start gives 再先最, once the second press of Space has dropped the
  // message.
  await pressUntil('ArrowDown', () => document.body.textContent.includes('第 2 位'));
  await page.keyboard.press('Space');
  await expect.poll(queueOrder, PATIENT).toBe('再先最');
});

test('Tiles are reordered by mouse and by keyboard', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Tiles' });
  const dusk = await centreOf('[data-uploader-uid=dusk]');
  // Aiming 15 pixels to the right of the last tile's middle asks for the place after it, which the
  // indicator confirms before the release.
  await drag(await centreOf('[data-uploader-uid=dawn]'), { ...dusk, x: dusk.x + 15 }, () =>
    page.waitForSelector('[data-uploader-uid=dusk][class*=indicator-after]'),
  );
  await expect.poll(tileOrder, PATIENT).toEqual(['noon', '黄昏', 'dawn']);

  await gallery.show('sender-attachments', { example: 'Tiles' });
  await page.focus('[data-uploader-uid=dawn] > *');
  await page.keyboard.press('Space');
  await page.waitForSelector('[class*=--dragging]');
  // The start is dawn, noon, 黄昏, so one step to the right puts dawn between the other two.
  await pressUntil('ArrowRight', () => !!document.querySelector('[class*=indicator-after]'));
  await page.keyboard.press('Space');
  await expect.poll(tileOrder, PATIENT).toEqual(['noon', 'dawn', '黄昏']);
});

/** Drags a file from outside over the second of three pictures, `offset` pixels from its middle. */
async function dropOnNoon(file: string, offset = 0) {
  await gallery.show('sender-attachments', { example: 'Tiles' });
  // The protocol's drag events can name a file on disk, which mouse movements within the page
  // cannot do.
  const devtools = await gallery.page.createCDPSession();
  const { x, y } = await centreOf('[data-uploader-uid=noon]');
  const data = { items: [], files: [file], dragOperationsMask: 1 };
  // The events are awaited one by one, because a drop needs the enter and over events before it.
  for (const type of ['dragEnter', 'dragOver', 'drop'] as const)
    await devtools.send('Input.dispatchDragEvent', { type, x: x + offset, y, data });
}

test.each([
  ['on the middle of a tile replaces it', 0, ['dawn', 'gradient.tiff', '黄昏']],
  ['beside the middle lands on that side', 15, ['dawn', 'noon', 'gradient.tiff']],
])('An image dropped %s', async (_, offset, tiles) => {
  // With offset 0 the new picture takes noon's place. With 15 it lands after noon and pushes 黄昏 to
  // fourth place, outside the three labels compared.
  await dropOnNoon(TIFF, offset);
  await expect.poll(tileOrder, PATIENT).toEqual(tiles);
});

test('A PDF does not replace a picture', async () => {
  await dropOnNoon(PDF);
  await gallery.page.waitForSelector('[data-uploader-uid] ::-p-text(乘船安全须知)');
  // Checked after the PDF's own tile has appeared, as noon would also be there before the drop had
  // any effect.
  expect(await gallery.page.$('[data-uploader-uid=noon]')).not.toBeNull();
});

test('HEIC and TIFF photos show as pictures, and the HEIC library ships with its licence', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Tiles' });
  await (await page.$('input[type=file]'))!.uploadFile(HEIC, TIFF);
  for (const name of ['pier-1-noon.heic', 'gradient.tiff']) {
    // `naturalWidth` stays 0 until the picture has been decoded, so a tile with a broken image
    // never passes.
    await page.waitForFunction(
      (label) => document.querySelector<HTMLImageElement>(`[aria-label="${label}"] img`)?.naturalWidth,
      {},
      name,
    );
  }
  // Reads the built gallery, which must exist by now. Exactly one licence text and one script may
  // start with `libheif`.
  expect(readdirSync(join(GALLERY_FOLDER, 'assets')).filter((name) => name.startsWith('libheif'))).toEqual([
    expect.stringMatching(/^libheif-LICENSE.*\.txt$/),
    expect.stringMatching(/^libheif-bundle.*\.js$/),
  ]);
});

test.each([
  ['clip.mp4', /^视频 \d/],
  ['tone.pcm', /^音频00:0[123]$/],
])('The preview of %s plays', async (name, caption) => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Previews' });
  await page.click(`[aria-label="${name}"]`);
  // The text content joins neighbouring elements without spaces, hence the duration directly after
  // the word in the audio caption.
  await expect
    .poll(() => page.$eval('[role=dialog]', (preview) => preview.textContent), PATIENT)
    .toMatch(caption);
  // The position is 0, and so falsy, until playback has really advanced.
  await page.waitForFunction(
    () => document.querySelector<HTMLMediaElement>('[role=dialog] :is(audio, video)')?.currentTime,
  );
});

test('The drop hint comes back when files are dragged on from the list to the text', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Files' });
  const devtools = await page.createCDPSession();
  const data = { items: [], files: [TIFF], dragOperationsMask: 1 };
  const text = await centreOf('.ProseMirror');
  await devtools.send('Input.dispatchDragEvent', { type: 'dragEnter', ...text, data });
  // The pointer goes from the text to the list and back. All points are measured before the first
  // of these events is sent.
  for (const point of [text, await centreOf('[data-uploader-uid="1"]'), text])
    await devtools.send('Input.dispatchDragEvent', { type: 'dragOver', ...point, data });
  // The hint is awaited while the files are still held, since the drop below ends the drag.
  await page.waitForSelector('::-p-text(松开即可添加)', { timeout: 5000 });
  await devtools.send('Input.dispatchDragEvent', { type: 'drop', ...text, data });
  await page.waitForSelector('::-p-text(gradient.tiff)');
});

test('Parameters chosen in the panel are sent with the message', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Stack and parameters' });
  await page.locator('::-p-text(16:9)').click();
  await page.locator('::-p-text(4K)').click();
  await page.focus('[role=slider][aria-label=张数]');
  // End moves the slider to its maximum, which is the count of 8 expected below.
  await page.keyboard.press('End');
  await page.locator('[aria-label=发送]').click();
  const output = await page.waitForSelector('output');
  // Compared as a whole, so a missing or additional parameter fails as well.
  expect(JSON.parse(await output!.evaluate(({ textContent }) => textContent))).toEqual({
    image: { ratio: '16:9', size: '4K', count: 8 },
  });
});

test('A selected passage is quoted with a comment, which can be edited again', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Quotes' });
  const { x, y } = await centreOf('.gallery-example p');
  // Selects a strip 279 − 228 = 51 pixels wide, left of the paragraph's centre. The offsets depend
  // on the example's text and font. A selection has no drop target to wait for, so `landed` does
  // nothing.
  await drag({ x: x - 279, y }, { x: x - 228, y }, async () => {});
  await page.locator('::-p-text(添加到对话)').click();
  await page.waitForSelector('input:focus');
  // The line break acts as Enter and submits the comment. The spaces around it must be gone when
  // it is edited again.
  await page.keyboard.type(' which one? \n');
  // The example already has one comment, so the new one is number 2.
  await page.locator('[aria-label="编辑第 2 条注释"]').click();
  const field = await page.waitForSelector('textarea:focus');
  expect(await field!.evaluate(({ value }) => value)).toBe('which one?');
  await page.keyboard.press('Escape');
  await page.hover('::-p-text(2 条注释)');
  await page.waitForSelector('[title=第一班船]');
});

test('A passage with bold words is marked once, and closing its edit box leaves no mark', async () => {
  const { page } = gallery;
  await gallery.show('sender-attachments', { example: 'Quotes' });
  // Adds up the widths of all marks, so overlapping marks count twice; without marks the sum is 0.
  const markedWidth = () =>
    page.$$eval('[class$=highlight-rect]', (marks) =>
      marks.reduce((sum, mark) => sum + mark.getBoundingClientRect().width, 0),
    );
  await page.locator('[aria-label="编辑第 1 条注释"]').click();
  await page.waitForSelector('textarea:focus');
  // The passage has six characters, of which three are bold.
  const bold = await page.$eval('strong', (element) => element.getBoundingClientRect().width);
  // Six characters of equal width are twice the three bold ones. Marking the bold part a second
  // time would give 3 × `bold` instead. A precision of 0 allows less than half a pixel of
  // difference.
  expect(await markedWidth()).toBeCloseTo(2 * bold, 0);
  expect((await centreOf('[class$=highlight-rect]')).y).toBeCloseTo((await centreOf('strong')).y, 0);
  await page.keyboard.press('Escape');
  // Waiting for the focus to return shows that the edit box has closed before the marks are
  // measured.
  await page.waitForSelector('[data-bubble="0"]:focus');
  expect(await markedWidth()).toBe(0);
});
