import { readFile } from 'node:fs/promises';
import type { TestProject } from 'vitest/node';
import { setUp, setUpGallery } from '../../scripts/set-up.js';

/** Builds the application from the current sources, and the gallery if one of this run's tests opens it. */
export async function setup({ vitest }: TestProject): Promise<void> {
  await setUp();
  const tests = await Promise.all(vitest.state.getPaths().map((path) => readFile(path, 'utf8')));
  if (tests.some((text) => text.includes('sharedGallery('))) await setUpGallery();
}
