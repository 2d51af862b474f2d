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
 * Selecting a row and one scroll frame, with 1,000 and with 10,000 rows. Neither may cost more than twice. A write
 * elsewhere must not read the open folder again.
 */
export async function benchFileTree(): Promise<void> {
  const content = Array.from({ length: MANY }, (_, index) => ({ uri: fileAt(index), content: 'text' }));
  const workspace = await openWorkspace({ server: { content } });
  const { page } = workspace;
  try {
    await browserPage(workspace).open(DIRECTORY);
    let loaded = PAGE_SIZE;
    const measureWith = async (count: number) => {
      for (; loaded < count; loaded += PAGE_SIZE) {
        const button = await page.waitForSelector(`${treeRow(`${DIRECTORY}::more`)}:not([aria-busy]) button`);
        await button!.evaluate((element) => element.click());
        await page.waitForSelector(treeRow(fileAt(loaded)));
      }
      return measure(page);
    };
    const few = await measureWith(FEW);
    const many = await measureWith(MANY);
    await workspace.control.reset();
    await page.waitForSelector(INPUT);
    await submitCommand(page, 'kx mkdir halvet://resources/elsewhere');
    await page.waitForSelector(treeRow('halvet://resources/elsewhere'));
    const listings = await workspace.control.requests('/fs/ls');
    const repeated = listings.filter(({ query }) => query.uri === DIRECTORY).length;
    report('Write elsewhere', `${repeated} requests for an open folder of 10,000`);
    for (const name of ['select', 'scroll'] as const) {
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

async function measure(page: Page) {
  const time = async (act: string) => median((await page.evaluate(`(${TIME_FRAMES})(${act})`)) as number[]);
  await page.evaluate(`{
    window.tree = document.querySelector('[role="tree"]');
    window.files = [...tree.querySelectorAll('[data-file-tree-row-id^="${DIRECTORY}/"]')].slice(0, 10);
    files[0].scrollIntoView();
  }`);
  return {
    select: await time('(i) => { files[i % 10].focus(); files[i % 10].click(); }'),
    scroll: await time('() => tree.scrollBy(0, 400)'),
  };
}
