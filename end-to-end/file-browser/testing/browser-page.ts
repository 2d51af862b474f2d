import { pressWith } from '../../testing/press-with';
import { treeRow } from '../../testing/preview-driver';
import type { Workspace } from '../../testing/workspace';

/** Drives the file browser of a workspace as a user does. */
export function browserPage(workspace: Pick<Workspace, 'page'>) {
  const row = (uri: string) => workspace.page.locator(treeRow(uri));
  /** Clicks the button or menu item with this accessible name. */
  const press = (name: string, role = 'button') =>
    workspace.page.locator(`::-p-aria([name="${name}"][role="${role}"])`).click();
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
      await workspace.page.waitForSelector(`${treeRow(uri)}[aria-selected="true"]`);
    },
    toggle: (uri: string) => workspace.page.locator(`${treeRow(uri)} [data-role="toggle"]`).click(),
    press,
    /** Chooses an item from the open file's "more" menu. */
    async runAction(name: string): Promise<void> {
      await workspace.page.waitForSelector('.kx-file-browser__preview-meta');
      await press('更多操作');
      await press(name, 'menuitem');
    },
    async openSearch(): Promise<void> {
      await pressWith(workspace.page, 'Control', 'k');
      await workspace.page.waitForSelector('.kx-file-browser-search__input:focus');
    },
    async closeDialog(selector: string): Promise<void> {
      await workspace.page.locator(`${selector} .ant-modal-close`).click();
      await workspace.page.waitForSelector(selector, { hidden: true });
    },
    /** Types at the end of the editor's text. */
    async type(text: string): Promise<void> {
      await workspace.page.locator('.cm-line:last-of-type').click();
      await workspace.page.keyboard.press('End');
      await workspace.page.keyboard.type(text);
    },
    async save(): Promise<void> {
      await press('保存');
      await workspace.page.waitForSelector('.cm-content', { hidden: true });
    },
    waitForText: (text: string) => workspace.page.waitForSelector(`::-p-text(${text})`),
    async refresh(): Promise<void> {
      await workspace.page.locator('.kx-file-browser__refresh[aria-busy="false"]').click();
      await workspace.page.waitForSelector('.kx-file-browser__refresh[aria-busy="false"]');
    },
    focusedRow: () =>
      workspace.page.evaluate(() => document.activeElement?.getAttribute('data-file-tree-row-id')),
  };
}
