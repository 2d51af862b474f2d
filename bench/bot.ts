import type { Page } from 'puppeteer-core';
import { openGallery } from '../end-to-end/testing/gallery';
import { report } from './figures';

const EDITOR = '.kx-halvet-bot [role="textbox"]';
const TYPED = 'And how are the refunds handled after that?';

/** Opens a conversation of 1,000 messages, and types while it is idle and while a reply streams. */
export async function benchBot(): Promise<void> {
  const { page, show, close } = await openGallery({ server: {} });
  try {
    await show('bot-panel', { example: 'Long conversation' });
    const opening = await cpuTime(page, () => page.waitForSelector('[data-message-list-key="message-1000"]'));
    const rows = await page.$$eval('[data-message-list-item]', (elements) => elements.length);
    report(
      '1,000 messages',
      `open at the end in ${opening.toFixed(0)} ms of CPU time, with ${rows} rows in the page`,
    );

    await page.locator(EDITOR).click();
    const idle = await cpuTime(page, () => typeFrameByFrame(page));
    report('A key while idle', `${(idle / TYPED.length).toFixed(1)} ms of CPU time a frame`);

    await page.keyboard.press('Enter');
    await page.waitForSelector('article[aria-busy] [data-markdown-root]');
    const changes = await page.evaluateHandle(() => {
      const counter = { count: 0 };
      const observer = new MutationObserver((records) => {
        counter.count += records.length;
      });
      for (const message of document.querySelectorAll('article:not([aria-busy])')) {
        observer.observe(message, { subtree: true, childList: true, attributes: true, characterData: true });
      }
      return counter;
    });
    const frames = await page.evaluateHandle(
      '(() => { const c = { count: 0 }; (function next() { c.count++; requestAnimationFrame(next); })(); return c; })()',
    );
    const streaming = await cpuTime(page, () => typeFrameByFrame(page));
    const frameCount = ((await frames.jsonValue()) as { count: number }).count;
    report(
      'A key in a reply',
      `${(streaming / frameCount).toFixed(1)} ms of CPU time a frame; ${(await changes.jsonValue()).count} changes to finished messages`,
    );
  } finally {
    await close();
  }
}

async function typeFrameByFrame(page: Page): Promise<void> {
  for (const character of TYPED) {
    await page.keyboard.sendCharacter(character);
    await page.evaluate(() => new Promise(requestAnimationFrame));
  }
}

/** Returns the CPU time, in milliseconds, that the page's main thread spends during `work`. */
async function cpuTime(page: Page, work: () => Promise<unknown>): Promise<number> {
  const session = await page.createCDPSession();
  await session.send('Performance.enable', { timeDomain: 'threadTicks' });
  await work();
  const { metrics } = await session.send('Performance.getMetrics');
  await session.detach();
  return 1000 * (metrics.find(({ name }) => name === 'TaskDuration')?.value ?? Number.NaN);
}
