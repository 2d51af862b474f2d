import { join } from 'node:path';
import { writeWithFolders } from '@testing/write-with-folders';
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

    /** Waits for `badge` in the menu, if given, before it opens the action's dialog. */
    async open(action: string, badge = ''): Promise<void> {
      await page.locator('.kx-file-browser-action-bar button[aria-haspopup="menu"]').click();
      if (action.startsWith('remote-')) await page.locator('[data-import-submenu]').click();
      await page.locator(`[data-import-item="${action}"]${badge && ` ::-p-text(${badge})`}`).click();
      await page.waitForSelector('.kx-import__fields');
      await page.waitForFunction(() => !document.querySelector('.kx-import[class*="appear"]'));
    },

    async close(): Promise<void> {
      // The dialog may be closing by itself. A locator would then wait, and close the next one.
      await page.evaluate(() => document.querySelector<HTMLElement>('.kx-import .ant-modal-close')?.click());
      await page.waitForSelector('.kx-import', { hidden: true });
    },

    /** Chooses a directory directly below the shared resources as the target. */
    async chooseTarget(name: string): Promise<void> {
      await click('浏览目录');
      await page.locator(`.kx-directory-tree__label[title="halvet://resources/${name}"]`).click();
      await click('确定');
      await page.waitForSelector('.kx-directory-tree', { hidden: true });
    },

    /** Drops real paths, so that the browser hands the page its own file system entries. */
    async drop(files: string[]): Promise<void> {
      const zone = await page.waitForSelector(':is(.kx-upload__dropzone, .kx-upload__gathered)');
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
  for (const path of paths) await writeWithFolders(join(folder, path), path);
  return paths.map((path) => join(folder, path));
}
