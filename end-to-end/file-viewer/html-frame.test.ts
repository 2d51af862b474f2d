import { readFile } from 'node:fs/promises';
import { expect, test } from 'vitest';
import { openFile, SHOWN_LAYER } from '../testing/preview-driver';
import { sharedWorkspace } from '../testing/shared-by-file';

const PAGE = `<meta http-equiv="refresh" content="0; url=https://example.com/"><base href="https://example.com/">
<style>a { display: block }</style>
<a id="inside" href="#title" target="_blank">Fares</a>
<a id="outside" href="https://example.com/" target="_top">Elsewhere</a>
<a id="relative" href="other.html">Other</a>
<svg height="20"><a id="drawn" xlink:href="https://example.com/"><rect width="300" height="20"/></a></svg>
<script>document.title = 'ran'</script><form action="/"></form><iframe src="/"></iframe>
<div style="height: 300vh" onmouseover="document.title = 'ran'"></div>
<h2 id="title">Fares</h2>`;

/** Relative addresses, a text colour without a background, and a style for dark themes. */
const STYLED_PAGE = `<meta name="color-scheme" content="light dark">
<link rel="stylesheet" href="a.css"><img src="a.png" srcset="b.png 2x"><video poster="c.png"></video>
<style>div { background: url(d.png) } @media (prefers-color-scheme: dark) { p { color: red } }</style><p>Fares`;

const FILES = { 'small.html': PAGE, 'large.html': `${PAGE}<p hidden>${'x'.repeat(3 * 1024 * 1024)}</p>` };
const STYLED_FILES = {
  'styled.html': STYLED_PAGE,
  'undeclared.html': STYLED_PAGE.replace(/<meta[^>]*>/, ''),
};
const content = Object.entries({ ...FILES, ...STYLED_FILES }).map(([name, content]) => ({
  uri: `halvet://resources/${name}`,
  content,
}));
const workspace = sharedWorkspace({ preferences: { theme: 'dark' }, server: { content } });

test.each(Object.keys(FILES))(
  'in %s a link to a heading scrolls, and other links do nothing',
  async (name) => {
    const { page, problems } = workspace;
    expect(await openFile(page, `halvet://resources/${name}`)).toBe('ready');
    const element = await page.waitForSelector(`${SHOWN_LAYER} iframe[sandbox=""]`);
    const frame = await element!.contentFrame();
    await frame.waitForSelector('#title');
    expect(await frame.$$('script, form, iframe, [onmouseover], [http-equiv="refresh"]')).toEqual([]);

    for (const link of ['#outside', '#relative', '#drawn', '#inside']) await frame.click(link);
    await expect.poll(() => frame.evaluate(() => scrollY), { timeout: 10_000 }).toBeGreaterThan(500);
    expect(await frame.evaluate(() => [location.href, origin])).toEqual(['about:srcdoc#title', 'null']);
    // The sanitiser's parser is under the window's policy too, which logs the parts that it ignores.
    expect(problems.filter((problem) => !/base URI|inline event handler/.test(problem))).toEqual([]);
  },
);

test.each([
  ['styled.html', 'light dark'],
  ['undeclared.html', 'light'],
])('%s is drawn in its own colours and asks the application for nothing', async (name, colorScheme) => {
  const { page } = workspace;
  await openFile(page, `halvet://resources/${name}`);
  const frame = await (await page.waitForSelector(`${SHOWN_LAYER} iframe`))!.contentFrame();
  await frame.waitForSelector('p');
  const drawn = await frame.evaluate(() => ({
    colorScheme: getComputedStyle(document.documentElement).colorScheme,
    text: getComputedStyle(document.querySelector('p')!).color,
    requests: performance.getEntriesByType('resource').map((request) => request.name),
  }));
  expect(drawn).toEqual({ colorScheme, text: 'rgb(255, 0, 0)', requests: [] });
});

test("the window's content policy runs the viewer's script in a frame, and no other script", async () => {
  const bridge = await readFile('agent-ui/src/file-viewer/viewers/html/html-preview-bridge.js', 'utf8');
  const firstMessage = await workspace.page.evaluate((script) => {
    const frame = document.createElement('iframe');
    frame.sandbox.add('allow-scripts');
    frame.srcdoc = `<body><script>parent.postMessage('foreign', '*')</script><script>${script}</script>`;
    document.body.append(frame);
    return new Promise((resolve) => addEventListener('message', ({ data }) => resolve(data)));
  }, bridge);
  expect(firstMessage).toMatchObject({ type: 'ready' });
});
