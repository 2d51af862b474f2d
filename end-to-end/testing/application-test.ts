import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { test } from 'vitest';
import { type Application, type StartOptions, startApplication } from './application';
import { explainFailure } from './explain-failure';

interface Fixtures {
  folder: string;
  /**
   * Starts the application. All starts in one test share a home and data folder, and are stopped with the
   * test.
   */
  start: (options?: StartOptions) => Promise<Application>;
}

/** A test that can start applications. */
export const applicationTest = test.extend<Fixtures>({
  // biome-ignore lint/correctness/noEmptyPattern: a fixture names what it uses
  folder: async ({}, use) => {
    const folder = await mkdtemp(join(tmpdir(), 'quorindale-'));
    await use(folder);
    await rm(folder, { recursive: true, force: true, maxRetries: 5 });
  },
  start: async ({ folder, task }, use) => {
    const started: Application[] = [];
    await use(async (options) => {
      const application = await startApplication(folder, options);
      started.push(application);
      return application;
    });
    await explainFailure(task, started.at(-1) ?? {});
    await Promise.all(started.map((application) => application.stop()));
  },
});
