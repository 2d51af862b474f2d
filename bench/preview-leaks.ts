import { setTimeout as sleep } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { openFile } from '../end-to-end/testing/preview-driver';
import { openWorkspace } from '../end-to-end/testing/workspace';
import { report } from './figures';

const ROUNDS = 20;
const NEUTRAL_FILE = 'payments-api/Dockerfile';

const FILES = {
  code: 'payments-api/src/backoff.ts',
  markdown: 'design-notes/payment-callbacks.md',
  JSON: 'timetable/piers.json',
  HTML: 'console-web/departures.html',
  patch: 'reviews/gate-offline.patch',
  picture: 'harbour-photos/pier-1-dusk.jpg',
  audio: 'voice-notes/last boat to Rook Island.mp3',
  video: 'recordings/sprint-review/sprint-review.mp4',
  PDF: 'handbook/Crew guide.pdf',
  Word: 'handbook/退款与改签说明.docx',
  slides: 'handbook/Skerryway 介绍.pptx',
  workbook: 'handbook/结算样表.xlsx',
};

/** Opens and leaves each kind of file twenty times, and compares what the page holds with the first time. */
export async function benchPreviewLeaks(): Promise<void> {
  const { page, close } = await openWorkspace();
  const visit = async (path: string) => {
    const outcome = await openFile(page, `halvet://resources/${path}`);
    if (outcome !== 'ready') throw new Error(`${path} did not open: ${outcome}`);
    await openFile(page, `halvet://resources/${NEUTRAL_FILE}`);
  };
  try {
    await page.evaluate(COUNT_OBJECT_URLS);
    for (const [kind, path] of Object.entries(FILES)) {
      await visit(path);
      const first = await holdings(page);
      for (let round = 1; round < ROUNDS; round += 1) await visit(path);
      const last = await holdings(page);
      const changes = Object.entries(first).map(([name, value]) => `${name} ${value} → ${last[name]}`);
      report(`Left: ${kind}`, changes.join(', '));
    }
  } finally {
    await close();
  }
}

const COUNT_OBJECT_URLS = `{
  const { createObjectURL, revokeObjectURL } = URL;
  window.objectURLs = new Set();
  URL.createObjectURL = (blob) => {
    const url = createObjectURL(blob);
    objectURLs.add(url);
    return url;
  };
  URL.revokeObjectURL = (url) => {
    objectURLs.delete(url);
    revokeObjectURL(url);
  };
}`;

async function holdings(page: Page): Promise<Record<string, number>> {
  // Workers end, and viewers clean up, a moment after their file was left.
  await sleep(1000);
  const session = await page.createCDPSession();
  for (let pass = 0; pass < 2; pass += 1) await session.send('HeapProfiler.collectGarbage');
  await session.detach();
  const { JSHeapUsedSize = 0, Nodes = 0 } = await page.metrics();
  return {
    workers: page.workers().length,
    'object URLs': Number(await page.evaluate('objectURLs.size')),
    nodes: Nodes,
    'heap MB': Math.round(JSHeapUsedSize / 1e5) / 10,
  };
}
