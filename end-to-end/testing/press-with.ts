import type { KeyInput, Page } from 'puppeteer-core';

/** Presses a key while a modifier is held. */
export async function pressWith(page: Page, modifier: KeyInput, key: KeyInput): Promise<void> {
  await page.keyboard.down(modifier);
  await page.keyboard.press(key);
  await page.keyboard.up(modifier);
}
