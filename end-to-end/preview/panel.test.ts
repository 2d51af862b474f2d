/*
 * Drives a file preview in a browser and checks which file ends up on screen, what becomes of
 * unsaved text, and how Markdown, JSON, pictures and video are shown. The fixtures go to the
 * server through the workspace, then the tests open files and read the result from the page. They
 * share one page, so a test first opens the file it needs; the control is reset after each.
 */
import { readFileSync } from 'node:fs';
import { afterEach, expect, test } from 'vitest';
import { png } from '../../sample-server/content/documents/picture';
import { clickRow, openFile, previewOutcome, revealRow, SHOWN_LAYER } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const ROOT = 'halvet://resources';
const MEMORY = 'halvet://user/lin.yue/memories/facts.md';
const TALK = `${ROOT}/recordings/sprint-review/sprint-review.mp4`;
const PATIENT = { timeout: 15_000 };

/**
 * Both headings have the same text, so the link needs the suffix `-1` to mean the second one. The
 * filler before that heading makes the jump scroll, and the filler after it leaves room to bring
 * the heading to the top. `[second]` is defined in the last paragraph, far below its use.
 */
const GUIDE = [
  '[down](#支付api-1) [next](notes.txt)',
  '![a](../pictures/img1.png) ![b][second]',
  '## 支付API',
  ...Array<string>(80).fill('text'),
  '## 支付API',
  ...Array<string>(80).fill('text'),
  `[second]: ${ROOT}/pictures/img2.png`,
].join('\n\n');

/**
 * Three things that are easy to lose: a centred picture told to be 20 pixels wide though its file
 * has 40, a line break inside a paragraph, and code marked by indentation alone.
 */
const README = [
  '<p align="center"><img src="../pictures/img40.png" width="20"></p>',
  'wrapped\nline',
  '    # code',
].join('\n\n');

const workspace = sharedWorkspace({
  server: {
    content: [
      // Each picture is as wide as its number.
      ...Array.from({ length: 450 }, (_, index) => ({
        uri: `${ROOT}/pictures/img${index + 1}.png`,
        content: png(index + 1, 40, () => [0, 90, 120]),
      })),
      { uri: `${ROOT}/panel/guide.md`, content: GUIDE },
      { uri: `${ROOT}/panel/readme.md`, content: README },
      { uri: MEMORY, content: 'one fact\nanother fact\n' },
      { uri: `${ROOT}/panel/notes.txt`, content: 'fares\n' },
      {
        uri: `${ROOT}/panel/long.json`,
        content: JSON.stringify(Array.from({ length: 20_000 }, (_, id) => ({ id }))),
      },
      {
        uri: `${ROOT}/panel/plain.mp4`,
        content: readFileSync(
          'sample-server/content/files/resources/recordings/sprint-review/sprint-review.mp4',
        ),
      },
    ],
  },
});

const click = (selector: string) => workspace.page.locator(selector).click();
/**
 * Reads once, without waiting. A missing element gives undefined instead of an error, so a poll
 * can go on trying.
 */
const textOf = (selector: string) =>
  workspace.page.evaluate((wanted) => document.querySelector(wanted)?.textContent, selector);
/**
 * The natural width is that of the file, whatever the layout does, so it tells which numbered
 * picture the dialog holds.
 */
const enlargedWidth = () =>
  workspace.page.evaluate(() => document.querySelector<HTMLImageElement>('dialog:modal > img')?.naturalWidth);

afterEach(() => workspace.control.reset());

test('of four files opened in a row the last one shows, and no older one appears afterwards', async () => {
  const { page, control } = workspace;
  const older = ['panel/guide.md', 'console-web/departures.html', 'handbook/Crew guide.pdf'].map(
    (path) => `${ROOT}/${path}`,
  );
  const last = `${ROOT}/harbour-photos/pier-1-dusk.jpg`;
  // The rows are revealed before the delays are set, so that the four clicks below can follow each
  // other closely.
  for (const uri of [...older, last]) await revealRow(page, uri);
  for (const path of ['/content/read', 'guide.pdf']) await control.addFault({ path, delayMs: 600 });
  for (const uri of [...older, last]) await clickRow(page, uri);
  expect(await previewOutcome(page, last)).toBe('ready');

  // An older viewer might appear and vanish again. The observer leaves a mark on the body that
  // outlasts it, which a single look at the end could not replace.
  await page.evaluate(() => {
    new MutationObserver(() => {
      if (document.querySelector('[data-file-viewer-state]')) document.body.dataset.olderShown = 'true';
    }).observe(document.body, { childList: true, subtree: true });
  });
  // The quiet time of 800 ms is longer than the delay of 600 ms, so a held-back answer arrives
  // before the check. One connection may stay open meanwhile.
  await page.waitForNetworkIdle({ idleTime: 800, concurrency: 1 });
  expect(await page.evaluate(() => document.body.dataset.olderShown)).toBeUndefined();
  expect(await textOf('.kx-file-preview__breadcrumb-current')).toBe('pier-1-dusk.jpg');
});

test('"keep editing" keeps the text, the cursor and the undo history', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/notes.txt`);
  await click('.kx-file-preview [aria-label="编辑"]');
  await page.waitForSelector('.cm-content:focus');
  await page.keyboard.type('new ');

  await click('[role="treeitem"] ::-p-text(guide.md)');
  // By keyboard: a click can miss the button while the dialog zooms in.
  await page.waitForSelector('button:focus::-p-text(继续编辑)');
  await page.keyboard.press('Enter');
  await page.waitForSelector('.cm-content:focus');
  // Nothing is clicked before this, so the words land after "new " only if the cursor was kept.
  await page.keyboard.type('low ');
  expect(await textOf('.cm-content')).toBe('new low fares');

  await page.keyboard.down('Control');
  // Eight characters were typed, so eight steps are enough even if each one is undone separately.
  for (let step = 0; step < 8; step += 1) await page.keyboard.press('z');
  await page.keyboard.up('Control');
  expect(await textOf('.cm-content')).toBe('fares');
  // With the text back at "fares", nothing is unsaved and the guide opens without a question.
  expect(await openFile(page, `${ROOT}/panel/guide.md`)).toBe('ready');
});

test('markdown shows its pictures at their own size and enlarges them, and its links move', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/guide.md`);
  const widths = () =>
    page.$$eval(`${SHOWN_LAYER} img`, (images) => images.map(({ offsetWidth }) => offsetWidth));
  await expect.poll(widths, PATIENT).toEqual([1, 2]);
  // Clicked from within the page, as a picture one pixel wide is a poor target for the mouse.
  await page.$eval(`${SHOWN_LAYER} img`, (image) => image.click());
  await expect.poll(enlargedWidth, PATIENT).toBe(1);
  await page.keyboard.press('ArrowRight');
  await expect.poll(enlargedWidth, PATIENT).toBe(2);
  await page.keyboard.press('Escape');

  await click(`${SHOWN_LAYER} ::-p-text(down)`);
  // Measures how far the second heading, index 1, is from the top edge of the layer, above or
  // below it.
  const distanceFromTop = () =>
    page.$eval(SHOWN_LAYER, (layer) =>
      Math.abs(
        layer.querySelectorAll('h2')[1]!.getBoundingClientRect().top - layer.getBoundingClientRect().top,
      ),
    );
  await expect.poll(distanceFromTop, PATIENT).toBeLessThan(40);
  await click(`${SHOWN_LAYER} ::-p-text(next)`);
  expect(await previewOutcome(page, `${ROOT}/panel/notes.txt`)).toBe('ready');
});

test('a README is laid out as its author meant it, and a memory keeps its lines', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/readme.md`);
  // Gives the picture's width and the distance between its centre and that of its paragraph. A
  // picture 20 wide at 390, in a paragraph 600 wide that starts at 100, gives 390 + 10 - 100 - 300
  // = 0.
  const offCentre = () =>
    page.$eval(`${SHOWN_LAYER} img`, (image) => {
      const { left, width } = image.getBoundingClientRect();
      const line = image.closest('[class$="__paragraph"]')!.getBoundingClientRect();
      return [width, Math.round(left + width / 2 - line.left - line.width / 2)];
    });
  await expect.poll(offCentre, PATIENT).toEqual([20, 0]);
  expect(await textOf(`${SHOWN_LAYER} pre`)).toBe('# code');
  // In a README a single newline is only a space. The memory below has the same kind of newline,
  // and there it must become a break.
  expect(await page.$(`${SHOWN_LAYER} br`)).toBeNull();

  await openFile(page, MEMORY);
  await page.waitForSelector(`${SHOWN_LAYER} br`);
});

test('long JSON renders only the lines near the viewport, down to its last one', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/long.json`);
  await page.$eval('[data-file-preview-json]', (view) => view.scrollTo(0, view.scrollHeight));
  // The file is stored as one line and laid out by the viewer: three lines for each of the 20,000
  // objects, plus the two brackets, make 60,002.
  await page.waitForSelector('[data-line="60002"]');
  expect((await page.$$('[data-line]')).length).toBeLessThan(200);
});

test('in a folder of 450 pictures the arrow leads from img2 to img3', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/pictures/img2.png`);
  await click('[aria-label="放大图片: img2.png"]');
  // Waits until the arrow is enabled. In plain text order img20.png would come after img2.png, so
  // the next step also proves that the numbers are compared as numbers.
  await click('[aria-label="下一张图片"][aria-disabled="false"]');
  await page.waitForSelector('dialog:modal[aria-label="img3.png"]');
  await expect.poll(enlargedWidth, PATIENT).toBe(3);
  await page.keyboard.press('Escape');
  // The dialog moved on to img3, but the open file is still img2, and its button gets the focus
  // back.
  await page.waitForSelector('[aria-label="放大图片: img2.png"]:focus');
});

test('the address of a picture is released when its file is left', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/notes.txt`);
  await page.evaluate(() => {
    // Holds the addresses that were created and not yet revoked. The patch goes in while a text
    // file is open, before the picture asks for its address.
    const held = new Set<string>();
    const { createObjectURL, revokeObjectURL } = URL;
    Object.assign(window, { held });
    URL.createObjectURL = (blob) => {
      const url = createObjectURL(blob);
      held.add(url);
      return url;
    };
    URL.revokeObjectURL = (url) => {
      held.delete(url);
      revokeObjectURL(url);
    };
  });
  const heldCount = () => page.evaluate(() => Reflect.get(window, 'held').size);
  await openFile(page, `${ROOT}/pictures/img2.png`);
  // Without this check, a count of zero at the end could also mean that the patch saw nothing.
  expect(await heldCount()).toBeGreaterThan(0);
  await openFile(page, `${ROOT}/panel/notes.txt`);
  await expect.poll(heldCount, PATIENT).toBe(0);
});

test('a transcript follows its video, seeks on a click, and expands without restarting it', async () => {
  const { page } = workspace;
  const currentLine = () => textOf('.kx-file-preview__video-transcript [aria-current]');
  await openFile(page, TALK);
  await click('.kx-file-preview__video-transcript ::-p-text(下周做退款窗口)');
  await expect.poll(currentLine, PATIENT).toContain('chen.siqi · 00:14–00:21');

  await click('[aria-label="放大视频"]');
  // The same moment in the enlarged view shows that the video was not loaded afresh, which would
  // put it back to 0.
  expect(await page.$eval('dialog:modal video', ({ currentTime }) => currentTime)).toBeCloseTo(14.2);
  // Second 22 lies just after the clicked line, which ends at 00:21, so another line has to become
  // current. Muted, because browsers may refuse to play sound that a script starts.
  await page.$eval('video', (video) => {
    video.currentTime = 22;
    video.muted = true;
    return video.play();
  });
  await expect.poll(currentLine, PATIENT).toContain('Settlement');
  await page.keyboard.press('Escape');
  await page.waitForSelector('[aria-label="放大视频"]:focus');
});

test('a video without a transcript goes full screen', async () => {
  const { page } = workspace;
  await openFile(page, `${ROOT}/panel/plain.mp4`);
  expect(await page.$('[aria-label="放大视频"]')).toBeNull();
  // A browser without a window leaves full screen again at once, so the event is what tells.
  await page.$eval('video', (video) => {
    video.addEventListener('fullscreenchange', () => video.setAttribute('data-went-full-screen', ''));
  });
  await page.locator('video').click({ count: 2 });
  await page.waitForSelector('video[data-went-full-screen]');
});
