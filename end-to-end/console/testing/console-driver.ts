/*
 * Finds the console's input and enters a command line in it for the tests.
 */
import type { Page } from 'puppeteer-core';

export const INPUT = '.kx-command-console__input';
/** The latest command with its result. */
export const RECORD = '.kx-command-console__record:last-child';

export async function submitCommand(page: Page, line: string): Promise<void> {
  await page.locator(INPUT).click();
  // Inserts the line in one piece, without key events that could trigger completion.
  await page.keyboard.sendCharacter(line);
  await page.keyboard.press('Enter');
}
