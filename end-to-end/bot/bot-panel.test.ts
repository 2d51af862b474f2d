import { expect, test } from 'vitest';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ server: {} });

const WAIT = { timeout: 20_000 };
const EDITOR = '.kx-halvet-bot__sender [role="textbox"]';
const PICKER = '.kx-halvet-bot__reference-picker';
const ACTIVE_MATCH = `${PICKER} [aria-selected="true"]::-p-text(payment-callbacks.md)`;

const textsOf = (selector: string) =>
  gallery.page.$$eval(selector, (elements) => elements.map((element) => element.textContent));
// biome-ignore lint/performance/useDomNodeTextContent: only innerText has the line breaks
const draft = () => gallery.page.$eval(EDITOR, (editor) => (editor as HTMLElement).innerText);

async function startTyping(text: string, example = 'Home') {
  await gallery.show('bot-panel', { example });
  await gallery.page.locator(EDITOR).click();
  await gallery.page.keyboard.type(text);
}

test('"@", part of a name and Enter add a tag; the next Enter sends it', async () => {
  const { page } = gallery;
  await startTyping('see @payment-call');
  await page.waitForSelector(ACTIVE_MATCH);
  await page.keyboard.press('Enter');
  await page.waitForSelector('.kx-halvet-bot__sender .kx-halvet-bot__reference-tag');
  expect((await draft()).trim()).toBe('see');
  expect(await textsOf('article')).toEqual([]);

  await page.keyboard.press('Enter');
  // The reply pushes the tag upwards, so a click at its coordinates could miss it.
  const tag = await page.waitForSelector('article a.kx-halvet-bot__reference-tag');
  await tag?.evaluate((link) => link.click());
  expect(await textsOf('.kx-halvet-bot__user-message-content')).toEqual(['see']);
  expect(await textsOf('output')).toEqual(['halvet://resources/design-notes/payment-callbacks.md']);
  expect(gallery.problems).toEqual([]);
});

test('the mouse opens a folder of the "@" picker, and the focus stays in the editor', async () => {
  const { page } = gallery;
  await startTyping('see @');
  await page.locator(`${PICKER} [data-file-tree-row-id="halvet://resources"] [data-role="toggle"]`).click();
  await page.waitForSelector(`${PICKER} [data-file-tree-row-id="halvet://resources/handbook"]`);
  expect(await page.$(`${EDITOR}:focus`)).not.toBeNull();
});

test('Enter without a match neither sends nor breaks the line, until Escape closes the picker', async () => {
  const { page } = gallery;
  await startTyping('@zzzz');
  await page.waitForSelector(`${PICKER} ::-p-text(暂无匹配的文件或目录)`);
  await page.keyboard.press('Enter');
  await page.keyboard.type('z');
  expect(await draft()).toBe('@zzzzz');

  await page.keyboard.press('Escape');
  await page.waitForSelector(PICKER, { hidden: true });
  await page.keyboard.press('Enter');
  await expect.poll(() => textsOf('.kx-halvet-bot__user-message-content'), WAIT).toEqual(['@zzzzz']);
});

test('the "@" button searches, and gives the focus back to the editor', async () => {
  const { page } = gallery;
  await startTyping('');
  await page.click('.kx-halvet-bot__attach--reference');
  await page.waitForSelector(`${PICKER} input:focus`);
  await page.keyboard.type('payment-call');
  await page.waitForSelector(ACTIVE_MATCH);
  await page.keyboard.press('Enter');
  await page.waitForSelector(`${EDITOR}:focus`);
  expect(await textsOf('.kx-halvet-bot__reference-tag')).toHaveLength(1);
});

test('a quick input replaces the previous prompt and keeps the typed text', async () => {
  await startTyping('typed');
  await gallery.page.click('button::-p-text(整理 Wiki)');
  await gallery.page.click('button::-p-text(生成日报)');
  await expect.poll(draft, WAIT).toBe('typed\nWrite a report.');
});

test('a long conversation opens at its end, and a footnote does not change the address', async () => {
  const { page, show } = gallery;
  await show('bot-panel', { example: 'Long conversation' });
  const footnote = await page.waitForSelector('[data-message-list-key="message-1000"] [data-footnote-ref]');
  await expect.poll(() => footnote?.isIntersectingViewport(), WAIT).toBe(true);
  await footnote?.click();
  expect(page.url()).not.toContain('#');
  expect((await textsOf('article')).length).toBeLessThan(50);
});
