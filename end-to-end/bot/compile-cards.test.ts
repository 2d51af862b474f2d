import { expect, test } from 'vitest';
import { revealRow, treeRow } from '../testing/preview-driver';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ server: {} });

const WAIT = { timeout: 20_000 };

const press = (name: string) => gallery.page.locator(`button::-p-text(${name})`).click();
const textOf = (selector: string) => gallery.page.$eval(selector, (element) => element.textContent);
const sentValues = async () =>
  JSON.parse((await textOf('output')) ?? '').answers.map(({ value }: { value: unknown }) => value);

async function confirmPicker() {
  await press('确定');
  await gallery.page.waitForSelector('[role="dialog"]', { hidden: true });
}

test('a read-only target and a target inside a source are refused with the reason', async () => {
  const { page, show } = gallery;
  await show('compile-wizard', { example: 'Blocked target' });
  for (const [uri, reason] of [
    ['halvet://resources/contracts', '此目录不可写，请选择其他位置。'],
    ['halvet://resources/handbook', '输出目录不能与来源目录相同，也不能互相包含。'],
  ] as const) {
    await page.locator('.kx-halvet-bot__interaction-picker-trigger').click();
    await revealRow(page, uri);
    await page.locator(treeRow(uri)).click();
    await confirmPicker();
    await press('提交');
    await expect.poll(() => textOf('.kx-form-field__error'), WAIT).toBe(reason);
  }
  expect(await textOf('output')).toBe('');
});

test('a directory created in the picker becomes the target', async () => {
  const { page, show } = gallery;
  await show('compile-wizard', { example: 'Target' });
  await press('自定义目录位置');
  await page.locator(treeRow('halvet://resources/design-notes')).click();
  await press('新建子目录');
  await page.waitForSelector('[name="directory-name"]:focus');
  await page.keyboard.type('wiki\n');
  await page.waitForSelector(treeRow('halvet://resources/design-notes/wiki'));
  await confirmPicker();
  await press('提交');
  await expect.poll(sentValues, WAIT).toEqual(['halvet://resources/design-notes/wiki']);
});

test('the instruction grows to eight lines and then scrolls', async () => {
  const { page, show } = gallery;
  await show('compile-wizard', { example: 'Instruction' });
  const visibleLines = () => page.$eval('textarea', ({ clientHeight }) => Math.floor(clientHeight / 20));
  expect(await visibleLines()).toBe(3);
  await page.type('textarea', '\n'.repeat(4));
  expect(await visibleLines()).toBe(5);
  await page.type('textarea', '\n'.repeat(8));
  expect(await visibleLines()).toBe(8);
});
