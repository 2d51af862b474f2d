import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Page } from 'puppeteer-core';
import { importDriver } from '../end-to-end/import/testing/import-driver';
import { openWorkspace, type Workspace } from '../end-to-end/testing/workspace';
import { report } from './figures';

const FOLDER_FILES = 20_000;

/** Measures the upload dialog with a huge folder. */
export async function benchImport(folder: string): Promise<void> {
  const workspace = await openWorkspace();
  try {
    workspace.page.setDefaultTimeout(120_000);
    await benchHugeFolder(workspace, join(folder, 'many'));
  } finally {
    await workspace.close();
  }
}

async function benchHugeFolder({ page }: Workspace, path: string): Promise<void> {
  await mkdir(path);
  for (let index = 0; index < FOLDER_FILES; index++) await writeFile(join(path, `${index}.txt`), '');
  const imports = importDriver(page);
  await imports.open('local');
  const figures = await measure(page, async () => {
    await imports.drop([path]);
    await page.waitForSelector('.kx-upload__list li[data-status]');
  });
  await imports.close();
  report('Dropped folder', `${FOLDER_FILES} files listed in ${figures}`);
}

/** Returns the duration of `work`, and the page's longest task during it. */
async function measure(page: Page, work: () => Promise<void>): Promise<string> {
  const durations = await page.evaluateHandle(() => {
    const seen: number[] = [];
    new PerformanceObserver((list) =>
      seen.push(...list.getEntries().map(({ duration }) => duration)),
    ).observe({
      type: 'longtask',
    });
    return seen;
  });
  const started = performance.now();
  await work();
  const seconds = (performance.now() - started) / 1000;
  const longest = Math.max(0, ...(await durations.jsonValue()));
  return `${seconds.toFixed(1)} s, longest task ${longest ? `${longest} ms` : 'under 50 ms'}`;
}
