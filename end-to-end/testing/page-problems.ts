import type { Page } from 'puppeteer-core';

/** Returns a list that grows by the page's uncaught errors and console errors, policy violations included. */
export function watchProblems(page: Page): string[] {
  const problems: string[] = [];
  page.on('pageerror', (error) => problems.push(String(error)));
  page.on('console', (message) => {
    if (message.type() === 'error') problems.push(message.text());
  });
  return problems;
}
