import { mkdir } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import type { Page } from 'puppeteer-core';
import type { RunnerTestCase } from 'vitest';
import type { ServerControl } from '../../sample-server/testing/server-control';

/** The page under test and its server, as far as they were opened. */
export interface TestSubject {
  page?: Page;
  problems?: string[];
  control?: ServerControl;
}

const PICTURES = resolve('dist/failed-tests');
const SHOWN_LINES = 12;

/** Adds the page's picture, its errors and the server's last requests to the error of a failed test. */
export async function explainFailure(test: Readonly<RunnerTestCase>, subject: TestSubject): Promise<void> {
  const error = test.result?.errors?.[0];
  if (!error) return;
  const parts = await Promise.all([picture(test, subject), lastRequests(subject)]);
  const problems = subject.problems?.slice(-SHOWN_LINES).map((problem) => `Page: ${problem}`) ?? [];
  error.message = [error.message, ...problems, ...parts.flat()].join('\n');
}

async function picture({ id, name }: Readonly<RunnerTestCase>, { page }: TestSubject): Promise<string[]> {
  if (!page) return [];
  const path = join(PICTURES, `${name.replace(/[^\p{L}\p{N}]+/gu, '-').slice(0, 60)}-${id}.png`);
  try {
    await mkdir(PICTURES, { recursive: true });
    await page.screenshot({ path: path as `${string}.png` });
    return [`Picture: ${path}`];
  } catch (error) {
    return [`No picture: ${(error as Error).message}`];
  }
}

async function lastRequests({ control }: TestSubject): Promise<string[]> {
  const requests = (await control?.requests().catch(() => [])) ?? [];
  return requests.slice(-SHOWN_LINES).map(({ method, path, query, status, end }) => {
    const search = new URLSearchParams(Object.entries(query).map(([key, value]) => [key, String(value)]));
    return `Server: ${method} ${path}${search.size ? `?${search}` : ''} → ${end ? status : 'no answer yet'}`;
  });
}
