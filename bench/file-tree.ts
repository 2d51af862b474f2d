/*
 * Measures the file tree with a folder of 10,000 files: selecting a row, scrolling, loading a
 * page, writing elsewhere, and closing and opening the folder. The same open tree is first
 * measured at 1,000 rows and then filled up to 10,000, so the order of the steps matters.
 * Selecting and scrolling are timed frame by frame inside the page, while loading and toggling are
 * read from a browser trace.
 */
import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { INPUT, submitCommand } from '../end-to-end/console/testing/console-driver';
import { browserPage } from '../end-to-end/file-browser/testing/browser-page';
import { treeRow } from '../end-to-end/testing/preview-driver';
import { openWorkspace } from '../end-to-end/testing/workspace';
import { median, report } from './figures';

const DIRECTORY = 'halvet://resources/many';
const PAGE_SIZE = 200;
const FEW = 1000;
const MANY = 10_000;
const SAMPLES = 41;
const TIMED_PAGES = 3;
const PAGE_SETTLE_MS = 150;
const TOGGLE_SETTLE_MS = 5000;

const sum = (times: number[]) => times.reduce((a, b) => a + b, 0);
/**
 * The padding makes alphabetical order the same as numerical order. File 399 is "00399.txt", so
 * the last file of a page is known in advance.
 */
const fileAt = (index: number) => `${DIRECTORY}/${String(index).padStart(5, '0')}.txt`;

// Runs `act` at the start of a frame and times the main thread's work until that frame has been rendered.
const TIME_FRAMES = `async (act) => {
  const times = [];
  for (let i = 0; i < ${SAMPLES}; i++) {
    await new Promise((resolve) => setTimeout(resolve, 60));
    times.push(await new Promise((resolve) => requestAnimationFrame(() => {
      const start = performance.now();
      act(i);
      const { port1, port2 } = new MessageChannel();
      port1.onmessage = () => resolve(performance.now() - start);
      port2.postMessage(null);
    })));
  }
  return times;
}`;

/**
 * Selecting a row, one scroll frame and one more page, with 1,000 and with 10,000 rows. None may cost more than twice.
 * A write elsewhere must not read the open folder again. Closing and opening it has no task over 100 ms.
 */
export async function benchFileTree(): Promise<void> {
  const content = Array.from({ length: MANY }, (_, index) => ({ uri: fileAt(index), content: 'text' }));
  const workspace = await openWorkspace({ server: { content } });
  const { page } = workspace;
  try {
    await browserPage(workspace).open(DIRECTORY);
    // Opening the folder has loaded the first page. The variable is shared by both measurements,
    // so the second continues where the first one stopped.
    let loaded = PAGE_SIZE;
    const measureWith = async (count: number) => {
      const pages: number[] = [];
      for (; loaded < count; loaded += PAGE_SIZE) {
        // The button counts as ready when its row isn't busy, so a page isn't requested while the
        // previous one is still loading.
        const button = await page.waitForSelector(`${treeRow(`${DIRECTORY}::more`)}:not([aria-busy]) button`);
        const load = async () => {
          await button!.evaluate((element) => element.click());
          // Waits for the last file of the new page: with 200 loaded, that is file 399.
          await page.waitForSelector(treeRow(fileAt(loaded + PAGE_SIZE - 1)));
        };
        // Times the last three pages and loads the earlier ones untimed. For 1,000 rows, 800 are
        // missing at first, which is more than 600, so that page isn't timed. The pages from 400,
        // 600 and 800 are.
        if (count - loaded > TIMED_PAGES * PAGE_SIZE) await load();
        else pages.push(sum(await timeTasks(page, load, PAGE_SETTLE_MS)));
      }
      return { ...(await measure(page)), page: median(pages) };
    };
    const few = await measureWith(FEW);
    const many = await measureWith(MANY);
    // Forgets the listings that filled the tree, so those counted below come after the write.
    await workspace.control.reset();
    await page.waitForSelector(INPUT);
    await submitCommand(page, 'kx mkdir halvet://resources/elsewhere');
    // The new folder's row shows that the tree has taken in the write, so the requests can be
    // counted now.
    await page.waitForSelector(treeRow('halvet://resources/elsewhere'));
    const listings = await workspace.control.requests('/fs/ls');
    // Other folders may be listed again because of the write. What counts is the open one.
    const repeated = listings.filter(({ query }) => query.uri === DIRECTORY).length;
    report('Write elsewhere', `${repeated} requests for an open folder of 10,000`);
    await reportToggle(page);
    for (const name of ['select', 'scroll', 'page'] as const) {
      const ratio = (many[name] / few[name]).toFixed(2);
      report(
        `Tree ${name}`,
        `${many[name].toFixed(1)} ms with 10,000 rows, ${few[name].toFixed(1)} with 1,000 (${ratio} ×)`,
      );
    }
  } finally {
    await workspace.close();
  }
}

/** Reports the longest task of closing and of opening the folder, and of the browser alone with the same rows. */
async function reportToggle(page: Page): Promise<void> {
  const longestTask = async (act: () => Promise<unknown>) =>
    `${Math.max(...(await timeTasks(page, act, TOGGLE_SETTLE_MS))).toFixed(0)} ms`;
  // The selector asks for the opposite state, so closing needs an open folder. If the folder isn't
  // in that state, `$eval` throws instead of timing the wrong action.
  const toggle = (expanded: boolean) =>
    longestTask(() =>
      page.$eval(`${treeRow(DIRECTORY)}[aria-expanded="${!expanded}"] [data-role="toggle"]`, (button) =>
        (button as HTMLElement).click(),
      ),
    );
  // The slash at the end leaves out the row of the folder itself and the one with the button for
  // more.
  const countRows = () => page.$$eval(`[data-file-tree-row-id^="${DIRECTORY}/"]`, (rows) => rows.length);
  // The folder is open at this point, so closing comes first and opening restores the rows for the
  // count and the copy below.
  const closing = await toggle(false);
  const opening = await toggle(true);
  const rows = await countRows();
  const alone = await longestTask(() =>
    page.evaluate(() => {
      // Reading the rectangle forces a layout of the copy. Without it, the copy would be gone
      // before the browser had laid out any of its rows.
      const list = document.querySelector('.kx-file-tree__rows')!;
      const copy = list.cloneNode(true);
      list.after(copy);
      (copy as Element).getBoundingClientRect();
      (copy as Element).remove();
    }),
  );
  report('Folder of 10,000', `longest task ${closing} to close it, ${opening} to open it (${rows} rows)`);
  report('The browser alone', `longest task ${alone} to insert and remove the same rows`);
}

/** Returns the processor time of the page's tasks during `act` and for a while after it. */
async function timeTasks(page: Page, act: () => Promise<unknown>, settleMs: number): Promise<number[]> {
  await page.tracing.start({ categories: ['disabled-by-default-devtools.timeline', 'blink.user_timing'] });
  // The mark appears in the trace with the id of the thread that set it, which is how the page's
  // main thread is recognized below.
  await page.evaluate(() => performance.mark('page-thread'));
  await act();
  // Keeps recording for a while, because work such as rendering can follow after `act` has
  // resolved.
  await sleep(settleMs);
  const trace = new TextDecoder().decode(await page.tracing.stop());
  const events: { name: string; tid: number; tdur?: number }[] = JSON.parse(trace).traceEvents;
  const thread = events.find(({ name }) => name === 'page-thread')!.tid;
  // `tdur` is the processor time of a task in microseconds, so 2,500 becomes 2.5 ms. A task
  // without it counts as 0.
  return events
    .filter(({ name, tid }) => name === 'RunTask' && tid === thread)
    .map(({ tdur = 0 }) => tdur / 1000);
}

async function measure(page: Page) {
  // `act` is source text that becomes the argument of the timing function. It runs in the page and
  // can use just what is global there.
  const time = async (act: string) => median((await page.evaluate(`(${TIME_FRAMES})(${act})`)) as number[]);
  // Makes the tree and its first ten files global for the actions below, and scrolls to the first
  // file, so both sizes are measured from the same place.
  await page.evaluate(`{
    window.tree = document.querySelector('[role="tree"]');
    window.files = [...tree.querySelectorAll('[data-file-tree-row-id^="${DIRECTORY}/"]')].slice(0, 10);
    files[0].scrollIntoView();
  }`);
  // Selecting comes first, while the ten files are in view. The 41 scroll steps of 400 pixels then
  // move away from them.
  return {
    select: await time('(i) => { files[i % 10].focus(); files[i % 10].click(); }'),
    scroll: await time('() => tree.scrollBy(0, 400)'),
  };
}
