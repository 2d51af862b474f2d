/*
 * Times how long a PDF of 300 pages and a workbook of 100,000 cells take to appear in the
 * application, and compares this with pages that use the viewer libraries alone. The documents are
 * generated when the module loads, and both sides get the same bytes: one from the sample server,
 * the other from a folder that Vite's preview server delivers. Each run opens a small file before
 * the large one on both sides, and the medians of the runs are reported.
 */
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findBrowser } from '@desktop-kit/browser/find-browser';
import puppeteer from 'puppeteer-core';
import { build, preview } from 'vite';
import { revealRow } from '../end-to-end/testing/preview-driver';
import { openWorkspace } from '../end-to-end/testing/workspace';
import type { Block } from '../sample-server/content/documents/outline';
import { pdfDocument } from '../sample-server/content/documents/pdf';
import { workbook } from '../sample-server/content/documents/workbook';
import { median, report } from './figures';
import { describeTimings, type PreviewTiming, timePreview } from './preview-timing';

const RUNS = 5;

const repeat = <T>(count: number, create: (index: number) => T): T[] =>
  Array.from({ length: count }, (_, index) => create(index));

/**
 * The break comes before every page but the first, so the joined blocks don't start with an empty
 * page, and page 0 can serve alone as the small PDF.
 */
const pdfPage = (index: number): Block[] => [
  ...(index > 0 ? [{ kind: 'break' as const }] : []),
  { kind: 'heading', level: 1, text: `Route ${index + 1}` },
  {
    kind: 'paragraph',
    text: 'The ferry leaves pier 1 at ten past six and calls at Rook Island. '.repeat(30),
  },
];

/**
 * 5,000 rows of 20 columns. Every fourth column holds text and the others numbers: row 3 has "Pier
 * 3" in column 4 and 6 in column 2.
 */
const cells = repeat(5000, (row) => repeat(20, (column) => (column % 4 ? row * column : `Pier ${row}`)));

/**
 * `ready` is the selector that ends the timing of the large file. The PDF needs the element of its
 * last page, while the workbook needs a canvas.
 */
const FILES = [
  {
    title: 'PDF, 300 pages',
    name: 'routes.pdf',
    before: { name: 'pier.pdf', content: pdfDocument('Pier', pdfPage(0)) },
    ready: '.page[data-page-number="300"]',
    content: pdfDocument('Routes', repeat(300, pdfPage).flat()),
  },
  {
    title: '100,000 cells',
    name: 'fares.xlsx',
    before: { name: 'pier.xlsx', content: workbook([{ name: 'Pier', columns: [12], rows: [['Pier 1']] }]) },
    ready: 'canvas',
    content: workbook([{ name: 'Fares', columns: repeat(20, () => 12), rows: cells }]),
  },
];

const ALL_FILES = FILES.flatMap(({ before, name, content }) => [before, { name, content }]);

const uriOf = (name: string) => `halvet://resources/${name}`;

/**
 * Times the first page and the first cells, in turns with the bare libraries. Both open a small file of the kind
 * first, because a user loads the viewer's code only once.
 */
export async function benchDocumentPreviews(folder: string): Promise<void> {
  const bare = await openBareLibraries(folder);
  const content = ALL_FILES.map(({ name, content }) => ({ uri: uriOf(name), content }));
  const { page, close } = await openWorkspace({ server: { content } });
  try {
    for (const { title, name, before, ready } of FILES) {
      const ours: PreviewTiming[] = [];
      const theirs: number[] = [];
      for (let run = 0; run < RUNS; run++) {
        // Reloading discards the viewer that the previous run has loaded, so every run starts
        // alike and loads it with the small file.
        await page.reload();
        await revealRow(page, uriOf(name));
        await timePreview(page, before.name, 'canvas');
        ours.push(await timePreview(page, name, ready));
        // Taking turns spreads a change in the machine's load over both sides, instead of letting
        // it distort one of them.
        theirs.push(await bare.time(before.name, name));
      }
      // Compares the part that starts at the bytes, because the bare pages report that time and
      // don't include the rest of the application's work.
      const ratio = median(ours.map(({ fromBytes }) => fromBytes)) / median(theirs);
      report(title, describeTimings(ours));
      report(
        '  bare library',
        `${median(theirs).toFixed(0)} ms from the bytes; ours takes ${ratio.toFixed(2)} times that`,
      );
    }
  } finally {
    await close();
    await bare.close();
  }
}

async function openBareLibraries(folder: string) {
  // Build and preview share these options, so the server delivers the folder that was just built.
  // The project's own Vite configuration isn't read.
  const options = {
    configFile: false,
    logLevel: 'error',
    root: 'bench/bare-libraries',
    build: { outDir: folder, target: 'chrome125', reportCompressedSize: false },
  } as const;
  await build(options);
  // Follows the build, because Vite may empty its output folder before writing to it.
  for (const { name, content } of ALL_FILES) await writeFile(join(folder, name), content);
  // Port 0 lets the system choose a free port, so the address has to be read from `resolvedUrls`
  // later.
  const server = await preview({ ...options, preview: { host: '127.0.0.1', port: 0 } });
  // Chromium doesn't start as root with its sandbox. On Windows there is no `getuid`, and the list
  // stays empty.
  const args = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const browser = await puppeteer.launch({ executablePath: findBrowser(), args });
  const page = await browser.newPage();
  await page.setViewport({ width: 1360, height: 860 });
  return {
    /** Times the second file after the first one was open. */
    async time(first: string, second: string): Promise<number> {
      // The page gets the two file names in its query, and sets `data-took` on its body when it
      // has finished.
      await page.goto(`${server.resolvedUrls!.local[0]}?${first},${second}`);
      await page.waitForSelector('body[data-took]', { timeout: 60_000 });
      const took = await page.$eval('body', (body) => Number(body.dataset.took));
      // Leaves the page, so that it doesn't go on working while the application is being timed.
      await page.goto('about:blank');
      return took;
    },
    async close() {
      await browser.close();
      await server.close();
    },
  };
}
