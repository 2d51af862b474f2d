import type { Page } from 'puppeteer-core';
import { clickRow, revealRow } from '../end-to-end/testing/preview-driver';
import { openWorkspace } from '../end-to-end/testing/workspace';
import { report } from './figures';
import { describeTimings, heldResources, type PreviewTiming, timePreview } from './preview-timing';

const RUNS = 5;
const VISITS = 20;

const repeat = <T>(count: number, create: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => create(index));

const codeLine = (index: number) =>
  `export const fare${index} = (route: Route, count = ${index}): string => format(route.base * count + tax('pier-${index % 7}', 0.19), { currency: 'EUR', round: true }); // 第 ${index} 条航线的票价`;

const markdownSection = (index: number) =>
  `## Route ${index}\n\n${'The ferry leaves **pier 1** at `06:10` and calls at [Rook Island](#rook) before noon. '.repeat(10)}\n\n- Adults pay 4.50\n- 儿童半价\n`;

const jsonRecord = (index: number) => ({
  id: index,
  name: `Route ${index}`,
  open: index % 2 === 0,
  stops: repeat(12, (stop) => ({ pier: stop, name: `Stop ${stop}`, fare: 4.5 })),
});

interface BenchedFile {
  title: string;
  name: string;
  /** Matches once there is something to read. */
  ready: string;
  /** Matches once the last line is there too, for a file whose first lines come before the rest. */
  whole?: string;
  content: string;
}

const FILES: BenchedFile[] = [
  {
    title: 'Code, 2,000 lines',
    name: 'fares.ts',
    ready: '.token',
    content: repeat(2000, codeLine).join('\n'),
  },
  {
    title: 'Markdown, 200 KB',
    name: 'routes.md',
    ready: 'h2',
    content: repeat(220, markdownSection).join('\n'),
  },
  {
    title: 'JSON, 1 MB',
    name: 'routes.json',
    ready: '[class*="json__row"]',
    content: `[${repeat(1900, (index) => JSON.stringify(jsonRecord(index))).join(',\n')}]`,
  },
  {
    title: 'Log, 6.5 MB',
    name: 'fares.log',
    ready: '[data-line]',
    whole: '[data-last-line="36000"]',
    content: repeat(36_000, codeLine).join('\n'),
  },
];
const BLANK = { name: 'blank.txt', ready: '[data-line]', content: 'blank' };

const uriOf = (name: string) => `halvet://resources/${name}`;

export async function benchTextPreviews(): Promise<void> {
  const content = [...FILES, BLANK].map(({ name, content }) => ({
    uri: uriOf(name),
    content,
  }));
  const { page, close } = await openWorkspace({ server: { content } });
  const leave = () => show(page, BLANK);
  try {
    await revealRow(page, uriOf(BLANK.name));
    await leave();
    for (const file of FILES) {
      const time = async (ready: string) => {
        const timings: PreviewTiming[] = [];
        for (let run = 0; run <= RUNS; run++) {
          timings.push(await timePreview(page, file.name, ready));
          await leave();
        }
        return timings;
      };
      const timings = await time(file.ready);
      report(file.title, describeTimings(timings.slice(1)));
      report('  loading its code', describeTimings(timings.slice(0, 1)));
      if (file.whole) report('  the whole text', describeTimings((await time(file.whole)).slice(1)));

      const before = await heldResources(page);
      for (let visit = 0; visit < VISITS; visit++) {
        await show(page, file);
        await leave();
      }
      const after = await heldResources(page);
      report(
        `  ${VISITS} more visits`,
        `${before.megabytes} to ${after.megabytes} MB, ${before.nodes} to ${after.nodes} nodes, ${before.workers} to ${after.workers} workers`,
      );
    }
  } finally {
    await close();
  }
}

async function show(page: Page, { name, ready }: { name: string; ready: string }): Promise<void> {
  await clickRow(page, uriOf(name));
  const shown = await page.waitForSelector(`[data-agentic-file-viewer][data-file-name="${name}"] ${ready}`);
  // A handle that is kept would keep the whole viewer in memory.
  await shown?.dispose();
  await page.waitForSelector('[data-kx-preview-layer="stale"]', { hidden: true });
}
