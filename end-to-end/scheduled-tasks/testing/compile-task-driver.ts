import type { Page } from 'puppeteer-core';

export const DRAWER = '.kx-compile-drawer';
export const RUN_DIALOG = '.kx-execution';

/** Waits until no dialog or drawer is still opening. A click during the animation can miss its target. */
export async function waitUntilStill(page: Page): Promise<void> {
  const opening = ':is(.ant-modal, .ant-drawer-content-wrapper):is([class*="-appear"], [class*="-enter"])';
  await page.waitForFunction((selector) => !document.querySelector(selector), {}, opening);
}

/** Opens the drawer of a task in the compile list. */
export async function openCompileTask(page: Page, name: string): Promise<void> {
  await page.locator(`.kx-compile-list td:first-child button::-p-text(${name})`).click();
  await page.waitForSelector(`${DRAWER} h2::-p-text(${name})`);
  await waitUntilStill(page);
}

/** Closes the drawer, and waits until it is gone. */
export async function closeCompileTask(page: Page): Promise<void> {
  await page.locator(`${DRAWER} .ant-drawer-close`).click();
  await page.waitForSelector('.ant-drawer', { hidden: true });
}

/** Opens the details of the newest run whose row contains `text`. */
export async function openRun(page: Page, text: string): Promise<void> {
  await page.locator(`${DRAWER} ::-p-xpath(.//tr[contains(., "${text}")]//button)`).click();
  await page.waitForSelector(`${RUN_DIALOG} .kx-compile-facts`);
  await waitUntilStill(page);
}
