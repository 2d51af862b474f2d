/*
 * Provides selectors and actions for a compile task's configuration form and its picker.
 * `configurationDriver` binds them to one workspace: `openTask` brings the form up, `edit` opens a
 * field, and the picker actions then work on the rows that `pickerRow` finds. `stored` and `store`
 * go straight to the server, so a test can prepare or check a configuration without the page.
 */
import type { Workspace } from '../../testing/workspace';
import { openScheduledTasks } from './open-scheduled-tasks';

export const FORM = '.kx-compile-form';
export const PICKER = '.kx-compile-picker';
export const SCHEDULE_DIALOG = '.kx-compile-schedule-dialog';

/**
 * Positions among all children of the form, as `nth-child` counts them: `skill` becomes
 * `.kx-compile-form__row:nth-child(3) > button`. Adding or moving a child of the form shifts these
 * numbers.
 */
const ROW_BUTTONS = { sources: 1, skill: 3, schedule: 5 };

/** The selector of the picker's row for a path. */
export const pickerRow = (path: string) =>
  `${PICKER} [role="treeitem"]:has([data-compile-picker-path="${path}"])`;

/** Works the configuration tab of a compile task, in either language. */
export function configurationDriver(workspace: Workspace) {
  const rowButton = (field: keyof typeof ROW_BUTTONS) =>
    `${FORM}__row:nth-child(${ROW_BUTTONS[field]}) > button`;
  const click = (selector: string) => workspace.page.locator(selector).click();

  return {
    rowButton,
    click,

    /** Reloads the window first, so that nothing is cached or open. */
    async openTask(name: string, beforeOpening?: () => Promise<unknown>): Promise<void> {
      const { page } = workspace;
      await page.reload();
      await beforeOpening?.();
      await openScheduledTasks(page, 'compile');
      await click(`.kx-compile-list td:first-child button::-p-text(${name})`);
      await click('.kx-compile-drawer [role="tab"][id$="-configuration"]');
      // Waiting for an enabled button lets the caller use the form at once.
      await page.waitForSelector(`${rowButton('sources')}:enabled`, { visible: true });
    },

    edit: (field: keyof typeof ROW_BUTTONS) => click(rowButton(field)),
    tick: (path: string) => click(`${pickerRow(path)} [role="checkbox"]`),
    expand: (path: string) => click(`${pickerRow(path)} .ant-tree-switcher`),
    confirmPicker: () => click(`${PICKER}__buttons .ant-btn-primary`),

    /** Turns the wheel until the row is in view. The tree renders no others. */
    async scrollTo(selector: string): Promise<void> {
      const { page } = workspace;
      await page.hover(`${PICKER}__results`);
      // A row that is not rendered yet gives null and counts as out of view. The row has to exist,
      // since the loop has no other end.
      while (!(await (await page.$(selector))?.isIntersectingViewport({ threshold: 0.9 }))) {
        await page.mouse.wheel({ deltaY: 150 });
        // Waits for a frame and then for a timer, so the tree can render the new rows before the
        // next look.
        await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))));
      }
    },

    async saveSources(): Promise<void> {
      // Uses `this`, so `saveSources` must be called on the driver object and not taken out of it.
      await this.confirmPicker();
      await click('.kx-compile-confirm .ant-btn-primary');
      await workspace.page.waitForSelector(PICKER, { hidden: true });
    },

    stored: (name: string) =>
      workspace.api.result('GET', `/api/v1/compile/config?${new URLSearchParams({ compile_name: name })}`),

    store: (name: string, fields: object) =>
      workspace.api.result('POST', '/api/v1/compile/config/update', {
        compile_name: name,
        from: ['halvet://resources/handbook'],
        to: `halvet://resources/compiled/${name}`,
        skill: 'halvet://system/compile/example-skills/llm-wiki/SKILL.md',
        ...fields,
      }),
  };
}
