/*
 * Exercises the compile picker in the component gallery: selecting sources under a sharing policy,
 * uploading a skill folder, and choosing a writable target. The tests open a named example with
 * `show`, then act through selectors built from the shared form and picker constants. Several
 * steps check where the keyboard focus lands, since the next key press or the user's return
 * depends on it. Problems collected by the gallery must be empty after each test.
 */
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { temporaryFolder } from '@testing/temporary-folder';
import { afterEach, expect, test } from 'vitest';
import { sharedGallery } from '../testing/shared-by-file';
import { FORM, PICKER, pickerRow } from './testing/configuration-driver';

const HOME = 'halvet://user/林@ferry';
const UPLOAD = '.kx-compile-skill-upload';
const CONFIRM = `${PICKER}__buttons .ant-btn-primary`;

const gallery = sharedGallery();
const show = (example = 'With team standards and skill upload') =>
  gallery.show('compile-configuration', { example, language: 'zh-CN' });
const click = (selector: string) => gallery.page.locator(selector).click();
const waitFor = (selector: string) => gallery.page.waitForSelector(selector, { visible: true });

afterEach(() => expect(gallery.problems).toEqual([]));

test('the policy is read again when the user comes back from its link, and only then', async () => {
  const { page } = gallery;
  const focusWindow = () => page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await show();
  await click(`${FORM} button::-p-text(handbook)`);
  // The parent is expanded first, because the row for the home folder cannot be clicked until it
  // is shown.
  for (const path of ['halvet://user', HOME]) await click(`${pickerRow(path)} .ant-tree-switcher`);
  // No link has been followed yet, so this focus event must not cause another read.
  await focusWindow();
  await click(`${pickerRow(`${HOME}/notes`)} [role="checkbox"]`);

  // `waitForTarget` also looks at targets that already exist, so these are noted to be excluded.
  // The wait starts before the click, so a quickly opened tab is not missed.
  const earlier = page.browser().targets();
  const opened = page
    .browser()
    .waitForTarget((target) => target.type() === 'page' && !earlier.includes(target));
  await click(`${PICKER} a::-p-text(修改开放范围)`);
  await (await (await opened).asPage()).close();
  await page.bringToFront();
  await focusWindow();
  await waitFor(pickerRow(`${HOME}/memories`));
  await waitFor(`${CONFIRM}:disabled`);

  // A second focus without a new visit to the link must leave the picker as it is.
  await focusWindow();
  await click(`${PICKER} [role="alert"] button::-p-text(移除)`);
  await click(`${pickerRow(`${HOME}/memories`)} [role="checkbox"]`);
  await waitFor(`${CONFIRM}:enabled`);
});

test('a skill is uploaded from a chosen folder without its hidden files, and the focus follows each step', async () => {
  const { page } = gallery;
  const root = temporaryFolder();
  await mkdir(join(root, 'tides/references'), { recursive: true });
  await writeFile(join(root, 'tides/SKILL.md'), 'x'.repeat(1024));
  await writeFile(join(root, 'tides/references/table.md'), 'x'.repeat(512));
  // The hidden file would show in the total: 1024 + 512 bytes make 1.50 KB, while its 512 more
  // would make 2.00 KB.
  await writeFile(join(root, 'tides/.env'), 'x'.repeat(512));

  await show();
  await click(`${FORM} button::-p-text(llm-wiki)`);
  await click(`${PICKER} button::-p-text(添加 Skill)`);
  await waitFor(`${UPLOAD} button:focus::-p-text(点击或拖拽)`);
  // The wait for the file chooser has to be in place before the click that opens it, so both start
  // together.
  const [chooser] = await Promise.all([
    page.waitForFileChooser(),
    click(`${UPLOAD} button::-p-text(选择目录)`),
  ]);
  await chooser.accept([join(root, 'tides')]);
  await waitFor(`${UPLOAD} [title="tides"]`);
  await waitFor(`${UPLOAD} ::-p-text(1.50 KB)`);
  await waitFor(`${UPLOAD} [type="submit"]:focus`);
  // Enter works here because the submit button has just received the focus.
  await page.keyboard.press('Enter');
  await waitFor(`${pickerRow(`${HOME}/skills/uploaded/SKILL.md`)}[aria-selected="true"]`);
});

test('a target must be writable, and so must the parent of a new directory', async () => {
  const create = `${PICKER} footer button:has(svg)`;
  await show('Target picker');
  await click('.gallery-example button');
  await click(`${pickerRow('halvet://agent')} .ant-tree-title`);
  await waitFor(`${create}:disabled`);
  await gallery.page.hover(create);
  await waitFor('::-p-text(请选择具有编辑或管理权限的目录)');
  // The confirm button can still be pressed on an unwritable folder, and the reason is shown only
  // then.
  await click(CONFIRM);
  await waitFor(`${PICKER} ::-p-text(此目录不可写)`);

  await click(`${pickerRow('halvet://resources/handbook')} .ant-tree-switcher`);
  await click(`${pickerRow('halvet://resources/handbook/boats')} .ant-tree-title`);
  await click(create);
  await click(CONFIRM);
  await waitFor('.gallery-example p::-p-text(handbook/boats)');
  // Once the picker closes, the focus must return to the button that opened it, which now carries
  // the chosen path.
  await waitFor('.gallery-example button:focus::-p-text(handbook/boats)');
});
