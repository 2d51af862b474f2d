import type { Page } from 'puppeteer-core';
import { type Gallery, openGallery } from '../end-to-end/testing/gallery';
import { report } from './figures';

interface TraceEvent {
  name: string;
  tid: number;
  ts: number;
  /** The thread's CPU time in microseconds. */
  tdur?: number;
}

/** CPU times of the page's main thread, in milliseconds. */
interface Cost {
  total: number;
  longestTask: number;
  tenths: number[];
}

const START_BUTTON = '.gallery-example > button';

/** Streams long texts through the gallery's markdown renderer, and opens a long conversation. */
export async function benchMarkdown(): Promise<void> {
  const gallery = await openGallery();
  try {
    for (const text of ['answer', 'code', 'table', 'list']) {
      const bare = await measureText(gallery, { text, bare: '' });
      const { total, longestTask, tenths } = await measureText(gallery, { text });
      const ratio = `${(total / bare.total).toFixed(2)} times the bare lines`;
      const growth = `last tenth ${(tenths[9]! / tenths[0]!).toFixed(2)} times the first`;
      report(
        `Streamed ${text}`,
        `${total.toFixed(0)} ms, ${ratio}; ${growth}; longest task ${longestTask.toFixed(0)} ms`,
      );
    }
    const { total, longestTask } = await measureText(gallery, { text: 'document' });
    report('1 MB document', `${total.toFixed(0)} ms; longest task ${longestTask.toFixed(0)} ms`);
    await gallery.show('markdown', { example: 'Long text', query: { text: 'document' } });
    report(
      'Its first screen',
      `${(await timeUntil(gallery.page, START_BUTTON, '[data-markdown-root] h2')).toFixed(0)} ms`,
    );

    await gallery.show('message-list', { example: 'Conversations' });
    const opened = await timeUntil(gallery.page, '.gallery-example button', '[data-message-list-key="5000"]');
    const rows = await gallery.page.$$('[data-message-list-item]');
    report(
      '5,000 messages',
      `open at the end in ${opened.toFixed(0)} ms, with ${rows.length} rows in the page`,
    );
  } finally {
    await gallery.close();
  }
}

async function measureText({ page, show }: Gallery, query: Record<string, string>): Promise<Cost> {
  await show('markdown', { example: 'Long text', query });
  await page.tracing.start({ categories: ['disabled-by-default-devtools.timeline', 'blink.user_timing'] });
  await page.$eval(
    '[data-progress]',
    (frame) =>
      new Promise<void>((resolve) => {
        new MutationObserver((changes) => {
          if (changes.some(({ attributeName }) => attributeName === 'data-progress'))
            performance.mark('tenth');
          if (frame.getAttribute('data-finished') === 'true') resolve();
        }).observe(frame, { attributes: true });
        performance.mark('tenth');
        (frame.previousElementSibling as HTMLElement).click();
      }),
  );
  const trace = new TextDecoder().decode(await page.tracing.stop());
  const events: TraceEvent[] = JSON.parse(trace).traceEvents;
  const marks = events.filter(({ name }) => name === 'tenth').toSorted((a, b) => a.ts - b.ts);
  const tasks = events.filter(({ name, tid }) => name === 'RunTask' && tid === marks[0]!.tid);
  const timesBetween = (from: number, to = Infinity) =>
    tasks.filter(({ ts }) => ts >= from && ts < to).map(({ tdur = 0 }) => tdur / 1000);
  const sum = (times: number[]) => times.reduce((a, b) => a + b, 0);
  return {
    total: sum(timesBetween(0)),
    longestTask: Math.max(...timesBetween(0)),
    tenths: marks.map(({ ts }, index) => sum(timesBetween(ts, marks[index + 1]?.ts))),
  };
}

/** Clicks a button, and returns the time until the first frame that shows `selector`. */
function timeUntil(page: Page, button: string, selector: string): Promise<number> {
  return page.$eval(
    button,
    async (element, wanted) => {
      const started = performance.now();
      (element as HTMLElement).click();
      do await new Promise(requestAnimationFrame);
      while (!document.querySelector(wanted));
      return performance.now() - started;
    },
    selector,
  );
}
