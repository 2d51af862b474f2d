import { expect, test } from 'vitest';
import { sharedWorkspace } from './testing/shared-by-file';

const workspace = sharedWorkspace({ preferences: { language: 'en-US' } });
const PATIENT = { timeout: 15_000 };

const click = (selector: string) => workspace.page.locator(selector).click();
const focused = () => workspace.page.evaluate(() => document.activeElement?.outerHTML.slice(0, 300));

test('the focus stays on the workspace page when the file browser is covered', async () => {
  const { page } = workspace;
  await click('.kx-file-browser button[aria-haspopup="menu"]');
  await click('[data-import-submenu]');
  await click('[data-import-item="scheduled-tasks"]');
  await page.waitForSelector('.kx-scheduled-tasks__header :focus');
  await page.keyboard.press('Enter');
  await page.waitForSelector('[data-route-panel="workspace"] :focus .kx-file-browser');
});

test.each([
  ['Email Sign In', 'email-login-email'],
  ['Add API Key', 'settings-api-key'],
])('what is typed after a click on "%s" goes into the form', async (button, field) => {
  await click('.kx-rail ::-p-text(Settings)');
  await click(`::-p-text(${button})`);
  await expect.poll(focused, PATIENT).toContain(field);
});

test('the focus enters the SSH form and returns to its button, and outlasts a disabled control', async () => {
  const { page } = workspace;
  await click('.kx-rail ::-p-text(Settings)');
  await click('::-p-text(Remote Machines)');
  await click('::-p-text(Add Remote Machine)');
  await expect.poll(focused, PATIENT).toContain('ssh-name');

  const setDisabled = (disabled: boolean) =>
    page.$eval(
      'input[data-field="ssh-name"]',
      (field, value) => field.toggleAttribute('disabled', value),
      disabled,
    );
  await setDisabled(true);
  await expect.poll(focused, PATIENT).toContain('data-holds-focus');
  await setDisabled(false);
  await expect.poll(focused, PATIENT).toMatch(/^<input/);

  await click('[data-section="ssh-add-form"] ::-p-text(取消)');
  await expect
    .poll(() => page.evaluate(() => document.activeElement?.textContent), PATIENT)
    .toBe('+ Add Remote Machine');
});

test('Tab leaves the empty terminal, but not an open dialog', async () => {
  const { page } = workspace;
  await click('.kx-rail ::-p-text(Workspace)');
  await click('.kx-console__mode[aria-controls$="-command"]');
  await page.waitForSelector('.kx-command-console__input:focus');
  await page.keyboard.press('Tab');
  await page.waitForSelector('body:not(:has(.kx-command-console__input:focus))');

  await click('.kx-file-browser-action-bar button[aria-haspopup="menu"]');
  await click('[data-import-item="skill"]');
  await page.waitForSelector('.kx-import textarea:focus');
  const stops = new Set<string | undefined>();
  for (let press = 0; press < 8; press++) {
    await page.keyboard.press('Tab');
    stops.add(await page.evaluate(() => document.activeElement?.closest('.kx-import')?.role ?? 'outside'));
  }
  expect([...stops]).toEqual(['dialog']);
  await click('.kx-import .ant-modal-close');
  await page.waitForSelector('.kx-import', { hidden: true });
});

test('what is typed right after a change of mode or the opening of a dialog arrives', async () => {
  const { keyboard } = workspace.page;
  const typed = () =>
    workspace.page.evaluate(() => {
      const field = document.activeElement as HTMLTextAreaElement;
      return field.value ?? field.textContent;
    });
  for (const mode of ['conversation', 'command']) {
    await click(`.kx-console__mode[aria-controls$="-${mode}"]`);
    await keyboard.type(`to ${mode}`);
    await expect.poll(typed, PATIENT).toBe(`to ${mode}`);
  }
  await click('.kx-file-browser-action-bar button[aria-haspopup="menu"]');
  await click('[data-import-item="skill"]');
  await workspace.page.waitForSelector('.kx-import');
  await keyboard.type('# Tides');
  await expect.poll(typed, PATIENT).toBe('# Tides');
});
