import type { Page } from 'puppeteer-core';
import { median } from './figures';

export interface PreviewTiming {
  /** From the click on the file's row to the first frame with readable content, in milliseconds. */
  fromClick: number;
  /** The same, from the moment the viewer got the file's bytes. */
  fromBytes: number;
  /** The longest task until the page has settled; 0 if none took over 50 ms. */
  longestTask: number;
}

/** Viewers go on working after their first frame, and that counts towards the longest task. */
const SETTLE_MS = 1500;

/** Waits for the tree row with this label. */
async function treeRow(page: Page, name: string) {
  return (await page.waitForSelector(`[role="treeitem"] ::-p-text(${JSON.stringify(name)})`))!;
}

/** Clicks a file in the tree and waits until `readySelector` matches in its uncovered viewer. */
export async function timePreview(
  page: Page,
  fileName: string,
  readySelector: string,
): Promise<PreviewTiming> {
  const row = await treeRow(page, fileName);
  return row.evaluate(
    async (element, fileName, readySelector, settleMs) => {
      const root = `[data-agentic-file-viewer][data-file-name="${fileName}"]`;
      const ready = `${root} .drux-agentic-file-viewer__render-content:not([inert]) :is(${readySelector})`;
      let longestTask = 0;
      const tasks = new PerformanceObserver((list) => {
        for (const { duration } of list.getEntries()) longestTask = Math.max(longestTask, duration);
      });
      tasks.observe({ type: 'longtask' });
      let mounted = 0;
      const mounts = new MutationObserver(() => {
        if (!mounted && document.querySelector(root)) mounted = performance.now();
      });
      mounts.observe(document.body, { childList: true, subtree: true });

      const clicked = performance.now();
      (element as HTMLElement).click();
      while (!document.querySelector(ready)) {
        if (performance.now() - clicked > 60_000) throw new Error(`${fileName} did not show.`);
        await new Promise(requestAnimationFrame);
      }
      // The next task starts once this frame has been painted.
      await new Promise((resolve) => setTimeout(resolve));
      const shown = performance.now();
      mounts.disconnect();
      await new Promise((resolve) => setTimeout(resolve, settleMs));
      tasks.disconnect();
      return { fromClick: shown - clicked, fromBytes: shown - mounted, longestTask };
    },
    fileName,
    readySelector,
    SETTLE_MS,
  );
}

/** Formats the medians of several timings as one line of the report. */
export function describeTimings(timings: PreviewTiming[]): string {
  const figure = (name: keyof PreviewTiming) => Math.round(median(timings.map((timing) => timing[name])));
  const longest = figure('longestTask') || 'under 50';
  return `${figure('fromClick')} ms from the click, ${figure('fromBytes')} ms from the bytes, longest task ${longest} ms`;
}

/** Measures what the page holds after a garbage collection, to find leaks after opening files. */
export async function heldResources(page: Page) {
  const session = await page.createCDPSession();
  await session.send('HeapProfiler.collectGarbage');
  await session.detach();
  const { JSHeapUsedSize = 0, Nodes = 0 } = await page.metrics();
  return {
    megabytes: Number((JSHeapUsedSize / 1e6).toFixed(1)),
    nodes: Nodes,
    workers: page.workers().length,
  };
}
