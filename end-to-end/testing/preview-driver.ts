import type { Page } from 'puppeteer-core';

/** The preview panel's state once it has stopped loading. */
export type PreviewOutcome = 'ready' | 'empty' | 'confirm' | 'unsupported' | 'error';

/** The layer of the panel that is on screen and belongs to the current file. */
export const SHOWN_LAYER = '[data-kx-preview-layer="current"]:not([aria-hidden])';

export const treeRow = (uri: string): string => `[data-file-tree-row-id=${JSON.stringify(uri)}]`;

/** Expands the tree down to a resource. */
export async function revealRow(page: Page, uri: string): Promise<void> {
  const names = uri.slice('halvet://'.length).split('/');
  for (let depth = 1; depth < names.length; depth += 1) {
    const row = treeRow(`halvet://${names.slice(0, depth).join('/')}`);
    await page.waitForSelector(row);
    await page.$$eval(`${row}[aria-expanded="false"] [data-role="toggle"]`, (toggles) => {
      for (const toggle of toggles) (toggle as HTMLElement).click();
    });
  }
  await page.waitForSelector(treeRow(uri));
}

export function clickRow(page: Page, uri: string): Promise<void> {
  return page.$eval(treeRow(uri), (row) => (row as HTMLElement).click());
}

/** Opens a file through the tree, and waits until the panel has settled on it. */
export async function openFile(page: Page, uri: string): Promise<PreviewOutcome> {
  if (!(await page.$(treeRow(uri)))) await revealRow(page, uri);
  await clickRow(page, uri);
  return previewOutcome(page, uri);
}

export async function previewOutcome(page: Page, uri: string): Promise<PreviewOutcome> {
  const found = await page.waitForFunction(
    (key, layerSelector) => {
      const tab = document.querySelector<HTMLElement>('.kx-file-preview__tab--active');
      if (document.querySelector('.kx-file-browser .kx-error-content--default') && !tab) return 'error';
      const layer = tab?.dataset.key === key ? document.querySelector(layerSelector) : null;
      if (!layer || layer.querySelector('[class$="__loading-overlay"]')) return false;
      const state = layer.querySelector<HTMLElement>('[data-file-viewer-state]')?.dataset.fileViewerState;
      if (state) return ['ready', 'confirm', 'unsupported', 'error'].includes(state) && state;
      if (layer.querySelector('.kx-file-preview__media[aria-busy="false"]')) return 'ready';
      if (layer.querySelector('.kx-empty')) return 'empty';
      return layer.querySelector('[role="alert"]') !== null && 'error';
    },
    {},
    uri,
    SHOWN_LAYER,
  );
  return (await found.jsonValue()) as PreviewOutcome;
}
