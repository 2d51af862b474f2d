import type { Page } from 'puppeteer-core';

const PAGE = '.kx-scheduled-tasks';

/** Opens the scheduled-task page afresh, in either language. No dialog may be open. */
export async function openScheduledTasks(page: Page, tab: 'import' | 'compile' = 'import'): Promise<void> {
  if (await page.$(PAGE)) await page.locator(`${PAGE}__header button`).click();
  await page.locator('.kx-file-browser-action-bar button[aria-haspopup="menu"]').click();
  await page.locator('[data-import-submenu]').click();
  await page.locator('[data-import-item="scheduled-tasks"]').click();
  await page.locator(`${PAGE}__toolbar [role="tab"][id$="-${tab}"]`).click();
}
