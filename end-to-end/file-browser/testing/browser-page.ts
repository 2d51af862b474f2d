import type { Workspace } from '../../testing/workspace';

export const rowSelector = (uri: string): string => `[data-file-tree-row-id="${uri}"]`;

/** Drives the file browser of a workspace as a user does. */
export function browserPage(workspace: Pick<Workspace, 'page'>) {
  const row = (uri: string) => workspace.page.locator(rowSelector(uri));
  return {
    row,
    /** Opens the closed directories on the way down to the URI, and selects it. */
    async open(uri: string): Promise<void> {
      const segments = uri.slice('halvet://'.length).split('/');
      for (let count = 1; count < segments.length; count++) {
        const directory = `halvet://${segments.slice(0, count).join('/')}`;
        const isOpen = await row(directory)
          .map((element) => element.ariaExpanded === 'true')
          .wait();
        if (!isOpen) await row(directory).click();
      }
      await row(uri).click();
      await workspace.page.waitForSelector(`${rowSelector(uri)}[aria-selected="true"]`);
    },
    toggle: (uri: string) => workspace.page.locator(`${rowSelector(uri)} [data-role="toggle"]`).click(),
    /** Clicks the button or menu item with this accessible name. */
    press: (name: string, role = 'button') =>
      workspace.page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click(),
    waitForText: (text: string) => workspace.page.waitForSelector(`::-p-text(${text})`),
    async refresh(): Promise<void> {
      await workspace.page.locator('.kx-file-browser__refresh[aria-busy="false"]').click();
      await workspace.page.waitForSelector('.kx-file-browser__refresh[aria-busy="false"]');
    },
    focusedRow: () =>
      workspace.page.evaluate(() => document.activeElement?.getAttribute('data-file-tree-row-id')),
  };
}
