import { expect, test } from 'vitest';
import { sharedGallery } from '../testing/shared-by-file';

const gallery = sharedGallery({ withPolicy: true });
const ROOT = '[data-markdown-root]';
const PICTURE = '[class$="__mermaid-graph-content"] svg';
const FLOWCHART = [
  '```mermaid',
  'flowchart LR',
  'A[Question] -->',
  'B{In memory?}',
  'B --> C[',
  'Recall]',
  'click C "/elsewhere"',
  '```',
];

const showPlayground = (query?: Record<string, string>) =>
  gallery.show('markdown', { example: 'Playground', language: 'en-US', query });

/** Sets the playground's text without taking the focus or the selection. */
function setText(markdown: string) {
  return gallery.page.$eval(
    'textarea',
    (area, value) => {
      Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')!.set!.call(area, value);
      area.dispatchEvent(new Event('input', { bubbles: true }));
    },
    markdown,
  );
}

test.each([undefined, { html: 'all' }])('nothing in an answer runs, with the options %j', async (query) => {
  const { page } = gallery;
  await showPlayground(query);
  const run = 'window.ran=1';
  await setText(
    [
      `<img src=x onerror="${run}">`,
      `[link](javascript:${run})`,
      `<a href="javascript:${run}">raw</a>`,
      `<script>${run}</script>`,
      `<span onclick="${run}" style="position:fixed">\n<iframe srcdoc="x"></iframe><form></form><style>*{color:red}</style></span>`,
      '$\\href{javascript:x}{y}$',
    ].join('\n\n'),
  );
  await page.waitForSelector(`${ROOT} .katex`);
  for (const link of await page.$$(`${ROOT} a`)) await link.click();
  const forbidden = 'script, iframe, form, style, [onerror], [onclick], [href], [style*="fixed"]';
  expect(
    await page.$$eval(`${ROOT} :is(${forbidden})`, (found) => found.map(({ outerHTML }) => outerHTML)),
  ).toEqual([]);
  expect(await page.evaluate('window.ran')).toBeUndefined();
});

test('a flowchart streams in without an error, keeps its zoom, and exports a PNG with its labels', async () => {
  const { page } = gallery;
  await showPlayground();
  await page.$eval(ROOT, (root) => {
    const noteAlert = () =>
      root.querySelector('[role="alert"]') && document.body.setAttribute('data-alerted', '');
    new MutationObserver(noteAlert).observe(root, { childList: true, subtree: true });
  });
  for (const count of FLOWCHART.keys()) {
    await setText(
      FLOWCHART.slice(0, count + 1)
        .join('\n')
        .replace('[\n', '['),
    );
    if (count === 3) await page.locator('[aria-label="Zoom in"]').click();
    if (count >= 3) expect(await page.$(PICTURE)).not.toBeNull();
  }
  await page.waitForSelector(`[aria-busy="false"] ${PICTURE} ::-p-text(Recall)`);
  expect(await page.$('[data-alerted]')).toBeNull();
  expect(await page.$eval(PICTURE, (svg) => svg.ariaLabel)).toBe('Diagram');
  expect(await page.$eval('[aria-label^="Reset zoom"]', (button) => button.textContent)).toBe('120%');

  const address = page.url();
  await page.evaluate('window.open = (url) => { window.opened = url; }');
  await page.click(`${PICTURE} a`);
  expect([page.url(), await page.evaluate('window.opened')]).toEqual([address, '/elsewhere']);

  // The share of dark pixels inside the box of a label shows whether its text was drawn.
  const inkShare = await page.$eval(PICTURE, async (svg) => {
    const png = await new Promise<Blob>((resolve) => {
      URL.createObjectURL = (blob) => {
        resolve(blob as Blob);
        return '';
      };
      HTMLAnchorElement.prototype.click = () => {};
      document.querySelector<HTMLElement>('[aria-label="Download PNG"]')!.click();
    });
    const image = await createImageBitmap(png);
    const context = new OffscreenCanvas(image.width, image.height).getContext('2d')!;
    context.drawImage(image, 0, 0);
    const whole = svg.getBoundingClientRect();
    const label = [...svg.querySelectorAll('text, span')]
      .find(({ textContent }) => textContent === 'Question')!
      .getBoundingClientRect();
    const scale = image.width / whole.width;
    const { data } = context.getImageData(
      (label.x - whole.x) * scale,
      (label.y - whole.y) * scale,
      label.width * scale,
      label.height * scale,
    );
    return (
      data.filter((red, index) => index % 4 === 0 && red < 140 && data[index + 3] === 255).length /
      (data.length / 4)
    );
  });
  expect(inkShare).toBeGreaterThan(0.02);
  expect(inkShare).toBeLessThan(0.5);

  await setText('```mermaid\nflowchart LR\nA --> [\n```');
  const alert = await page.waitForSelector('[role="alert"]');
  expect(await alert!.evaluate((element) => element.textContent)).toBe(
    'Unable to render diagramflowchart LR\nA --> [',
  );
});

test('the wheel scrolls past a diagram that comes under the pointer, and zooms one that is pointed at', async () => {
  const { page } = gallery;
  await showPlayground();
  const filler = 'text\n\n'.repeat(40);
  await setText(
    `${'text\n\n'.repeat(8)}\`\`\`mermaid\nflowchart TD\nA --> B --> C --> D --> E\n\`\`\`\n\n${filler}`,
  );
  const picture = (await page.waitForSelector(PICTURE))!;
  const zoom = () => page.$eval('[class*=mermaid-action--reset]', (button) => button.textContent);
  const top = async () => (await picture.boundingBox())!.y;
  const { x, y, width } = (await picture.boundingBox())!;
  await page.mouse.move(x + width / 2, y - 100);
  for (const scrolled of [150, 300]) {
    await page.mouse.wheel({ deltaY: 150 });
    await expect.poll(top, { timeout: 20_000 }).toBeCloseTo(y - scrolled, 0);
  }
  expect(await zoom()).toBe('100%');

  await page.mouse.move(0, 0);
  const pointAndTurn = async () => {
    await page.mouse.move(x + width / 2, y - 100, { steps: 20 });
    await page.mouse.wheel({ deltaY: -1 });
    return zoom();
  };
  await expect.poll(pointAndTurn, { timeout: 20_000, interval: 500 }).not.toBe('100%');
});

test('a collapsed code block and a selection survive the pieces that follow', async () => {
  const { page } = gallery;
  await showPlayground();
  let text = '```js\nlet a;\n```\n\nsome growing';
  await setText(text);
  await page.click('[aria-label="Collapse"]');
  await page.$eval(`${ROOT} > :last-child`, ({ firstChild }) =>
    getSelection()!.setBaseAndExtent(firstChild!, 5, firstChild!, 9),
  );
  for (const piece of [' words', ' and **more**', '\n\nnext\n', '\n- a'.repeat(40)]) {
    text += piece;
    await setText(text);
    expect(await page.evaluate('String(getSelection())')).toBe('grow');
  }
  expect(await page.$('[aria-label="Expand"]')).not.toBeNull();
});

test('a copied selection holds code and formulas as written, without line numbers or headers', async () => {
  await showPlayground();
  await setText('one\ntwo $x^2$\n\n```js\nlet a;\n\n  a = 1;\n```');
  await gallery.page.waitForSelector(`${ROOT}:has(.katex) .token`);
  const copied = await gallery.page.$eval(ROOT, (root) => {
    getSelection()!.selectAllChildren(root);
    const clipboardData = new DataTransfer();
    root.dispatchEvent(new ClipboardEvent('copy', { bubbles: true, cancelable: true, clipboardData }));
    return clipboardData.getData('text/plain');
  });
  expect(copied).toBe('one\ntwo x^2\nlet a;\n\n  a = 1;');
});

test('a gap between Chinese and Latin is drawn, but not copied, and code has none', async () => {
  const { page } = gallery;
  await showPlayground();
  await setText('见退款API说明v2.md\n\n`退款API`');
  const code = (await page.waitForSelector(`${ROOT} code`))!;
  const copied = await page.$eval(ROOT, (root) => {
    getSelection()!.selectAllChildren(root);
    return String(getSelection());
  });
  expect(copied).toContain('见退款API说明v2.md');
  const spacing = (element: Element) => getComputedStyle(element).getPropertyValue('text-autospace');
  expect([await page.$eval(ROOT, spacing), await code.evaluate(spacing)]).toEqual(['normal', 'no-autospace']);
});

test('a footnote link scrolls to its note and back, and opens no window', async () => {
  const { page } = gallery;
  await showPlayground();
  await setText(`a[^1]\n\n${'text\n\n'.repeat(80)}[^1]: note`);
  const pageCount = (await page.browser().pages()).length;
  for (const [from, to] of [
    ['ref', 'backref'],
    ['backref', 'ref'],
  ]) {
    await page.click(`[data-footnote-${from}]`);
    expect(await (await page.$(`[data-footnote-${to}]`))!.isIntersectingViewport()).toBe(true);
  }
  expect(await page.browser().pages()).toHaveLength(pageCount);
});
