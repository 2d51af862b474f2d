import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Page } from 'puppeteer-core';

/** Operates the import menu and its dialogs. */
export function importDriver(page: Page) {
  const click = (name: string) => page.locator(`.kx-import button:not(:disabled)::-p-text(${name})`).click();
  return {
    click,
    waitForText: (text: string) => page.waitForSelector(`::-p-text(${text})`),
    waitForClose: () => page.waitForSelector('.kx-import', { hidden: true }),
    fill: (label: string, text: string) => page.locator(`.kx-import input[aria-label="${label}"]`).fill(text),
    rows: () => page.$$eval('.kx-upload__list li[data-status]', (rows) => rows.map((row) => row.textContent)),

    async open(action: string): Promise<void> {
      await page
        .locator(
          '.kx-file-browser button[aria-haspopup="menu"]::-p-text(导入), .kx-file-browser button[aria-haspopup="menu"]::-p-text(Import)',
        )
        .click();
      if (action.startsWith('remote-')) await page.locator('[data-import-submenu]').click();
      await page.locator(`[data-import-item="${action}"]`).click();
      await page.waitForSelector('.kx-import__fields');
      await page.waitForFunction(() => !document.querySelector('.kx-import[class*="appear"]'));
    },

    async close(): Promise<void> {
      await page.locator('.kx-import .ant-modal-close').click();
      await page.waitForSelector('.kx-import', { hidden: true });
    },

    /** Drops real paths, so that the browser hands the page its own file system entries. */
    async drop(files: string[]): Promise<void> {
      const zone = await page.waitForSelector('.kx-upload__dropzone');
      const point = await zone!.clickablePoint();
      const session = await page.createCDPSession();
      const data = { items: [], files, dragOperationsMask: 1 };
      for (const type of ['dragEnter', 'dragOver', 'drop'] as const) {
        await session.send('Input.dispatchDragEvent', { type, ...point, data });
      }
    },
  };
}

/** Writes files that contain their own relative path, and returns their full paths. */
export async function writeFiles(folder: string, paths: string[]): Promise<string[]> {
  for (const path of paths) {
    await mkdir(dirname(join(folder, path)), { recursive: true });
    await writeFile(join(folder, path), path);
  }
  return paths.map((path) => join(folder, path));
}
