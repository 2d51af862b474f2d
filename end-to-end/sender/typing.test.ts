import { afterEach, expect, test } from 'vitest';
import { pressWith } from '../testing/press-with';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ withPolicy: true });
afterEach(() => expect(gallery.problems).toEqual([]));

const PYTHON = [
  'def fares(rows):',
  '    total = 0',
  '',
  '    for row in rows:',
  '        if row.age < 12:',
  '\t\t\tcontinue',
  '',
  '        total += row.fare  ',
  '    print("<b>a  b</b>")',
  '    return total',
].join('\n');

async function open(example = 'Text') {
  await gallery.show('sender', { example });
  await gallery.page.waitForSelector('.ProseMirror');
  await gallery.page.focus('.ProseMirror');
  return gallery.page;
}

async function send(): Promise<{ text: string; value: { type: string; text?: string; attrs?: object }[] }> {
  await gallery.page.keyboard.press('Enter');
  const output = await gallery.page.waitForSelector('output');
  return output!.evaluate((element) => ({
    text: element.textContent,
    value: JSON.parse(element.dataset.value!),
  }));
}

const press = (modifier: 'Control' | 'Shift', key: 'a' | 'v' | 'x' | 'Enter') =>
  pressWith(gallery.page, modifier, key);

/** Goes through the browser's own clipboard. */
async function paste(flavours: Record<string, string>) {
  await gallery.page.evaluate((entries) => {
    const fill = (event: ClipboardEvent) => {
      for (const [type, data] of entries) event.clipboardData!.setData(type, data);
      event.preventDefault();
    };
    window.addEventListener('copy', fill, { once: true });
    document.execCommand('copy');
  }, Object.entries(flavours));
  await press('Control', 'v');
}

test('Enter that confirms Chinese input sends nothing, and the next Enter sends', async () => {
  const page = await open();
  const devtools = await page.createCDPSession();
  await devtools.send('Input.imeSetComposition', { text: 'nihao', selectionStart: 5, selectionEnd: 5 });
  await devtools.send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Enter',
    code: 'Enter',
    windowsVirtualKeyCode: 229,
  });
  await devtools.send('Input.insertText', { text: '你好' });
  await page.keyboard.type('!');
  expect(await page.$('output')).toBeNull();
  expect((await send()).text).toBe('你好!');
});

test.each([
  ['a terminal', { 'text/plain': PYTHON }],
  [
    'a code editor',
    { 'text/plain': PYTHON, 'text/html': '<div>def fares(rows):</div><div>    total = 0</div>' },
  ],
  [
    'a page with custom elements',
    { 'text/plain': PYTHON, 'text/html': '<content-slot><div>def fares(rows):</div></content-slot>' },
  ],
])('Python pasted from %s is sent byte for byte', async (_, flavours) => {
  const page = await open();
  await paste(flavours);
  // Typing makes the editor read the line back from the page.
  await page.keyboard.type('  # ok');
  expect((await send()).text).toBe(`${PYTHON}  # ok`);
});

test('Escape ends the "@" menu, so that Enter then sends', async () => {
  const page = await open();
  await page.keyboard.type('见@pi');
  await page.waitForSelector('[role=listbox]');
  await page.keyboard.press('Escape');
  expect((await send()).text).toBe('见@pi');
});

test('Enter in a menu accepts the active item, and disabled commands are skipped', async () => {
  const page = await open();
  for (const trigger of ['@', '/']) {
    await page.keyboard.type(trigger);
    await page.waitForSelector('[role=listbox]');
    await page.keyboard.press('ArrowDown');
    await page.keyboard.press('Enter');
    await page.waitForSelector('[role=listbox]', { hidden: true });
  }
  expect((await send()).value).toMatchObject([
    { attrs: { label: 'pier-1.jpg' } },
    { attrs: { label: 'translate' } },
  ]);
});

test('Punctuation behind a typed or pasted link stays as text', async () => {
  const page = await open();
  await page.keyboard.type('https://example.com. ');
  await paste({ 'text/plain': '见https://example.com/a?，谢谢' });
  expect((await send()).value.map(({ type, text }) => [type, text])).toEqual([
    ['linkTagSlot', 'https://example.com'],
    ['text', '. 见'],
    ['linkTagSlot', 'https://example.com/a'],
    ['text', '?，谢谢'],
  ]);
});

test('Shift+Enter continues a list, and leaves it from an empty item; a copy has the lines that are sent', async () => {
  const page = await open();
  for (const line of ['3. a', 'b', '']) {
    await page.keyboard.type(line);
    await press('Shift', 'Enter');
  }
  await page.keyboard.type('done');
  await press('Control', 'a');
  const copied = await page.evaluate(() => {
    let text: string | undefined;
    const read = ({ clipboardData }: ClipboardEvent) => {
      text = clipboardData?.getData('text/plain');
    };
    window.addEventListener('copy', read, { once: true });
    document.execCommand('copy');
    return text;
  });
  const { text } = await send();
  expect([copied, text]).toEqual([text, '3. a\n4. b\ndone']);
});

test('Tags keep their attributes through cut and paste', async () => {
  const page = await open('Tags');
  await page.locator('[data-placeholder=输入主题]').click();
  await page.keyboard.type('007\n');
  await page.click('.ProseMirror', { offset: { x: 520, y: 40 } });
  for (const key of ['a', 'x', 'v'] as const) await press('Control', key);
  const { value } = await send();
  expect(value.filter(({ type }) => type === 'selectSlot' || type === 'inputSlot')).toMatchObject([
    { attrs: { value: '1.10', options: [{ label: '1.9' }, { label: '1.10' }] } },
    { attrs: { isMultiple: true } },
    { attrs: { value: '007' } },
  ]);
  expect(value.at(-1)?.text).toBe('06:45 gate 3 offline\n'.repeat(300));
});

test('A media tag is dragged to another place in the text', async () => {
  const page = await open();
  await page.keyboard.type('@');
  await page.waitForSelector('[role=listbox]');
  await page.keyboard.press('Enter');
  await page.keyboard.type('look at');
  const tag = await (await page.waitForSelector('[data-drag-handle]'))!.clickablePoint();
  await page.mouse.move(tag.x, tag.y);
  await page.mouse.down();
  await page.mouse.move(tag.x + 300, tag.y, { steps: 8 });
  await page.waitForSelector('[class*=richTextArea-dragging]');
  await page.mouse.move(tag.x + 310, tag.y);
  await page.mouse.up();
  await page.waitForSelector('[class*=richTextArea-dragging]', { hidden: true });
  await page.focus('.ProseMirror');
  expect((await send()).value.map(({ type }) => type)).toEqual(['text', 'mediaTagSlot']);
});
