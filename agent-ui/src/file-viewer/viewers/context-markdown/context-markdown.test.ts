import { expect, test, vi } from 'vitest';
import { headingSlug } from './heading-slug';
import { MarkdownImages } from './markdown-images';
import { prepareContextMarkdownPreview } from './prepare-context-markdown-preview';
import { resolveMarkdownLinkTarget } from './resolve-markdown-link-target';

const PATH = 'halvet://resources/docs/a.md';
const at = (index: number) => `./.quorindale-preview-resource-${index}`;

test.each([
  ['front matter', '---\r\ntitle: A\r\n---\r\nBody', '```yaml\ntitle: A\n```\n\n\nBody', []],
  ['front matter with a fence', '---\na: ```\n...\nBody', '````yaml\na: ```\n````\n\n\nBody', []],
  ['blank front matter', '---\n---\nBody\n\n---\n', '\nBody\n\n---\n', []],
  ['unclosed front matter', '---\nBody\n----', '---\nBody\n----', []],
  ['web and relative links', '[a](b.md)  ![c](//x.test/c.png)', '[a](b.md)  ![c](//x.test/c.png)', []],
  ['equal images', '![](i/p.png)![](i/p.png)', `![](${at(0)})![](${at(1)})\n`, ['i/p.png', 'i/p.png']],
  ['a link beside a formula', '[a](HALVET://x) $a_1 * b$', `[a](${at(0)}) $a_1 * b$\n`, ['HALVET://x']],
  [
    'a raw image',
    '<img alt="src=>" src=\'halvet://p\' width=20>',
    `<img alt="src=>" src="${at(0)}" width=20>\n`,
    ['halvet://p'],
  ],
  ['comments', '<!-- a -->\n\n<!-- b --><hr><!-- c -->', '<!-- b --><hr><!-- c -->\n', []],
])('prepares %s', (_, markdown, content, destinations) => {
  const prepared = prepareContextMarkdownPreview(markdown, PATH);
  expect([prepared.content, [...prepared.destinations.values()]]).toEqual([content, destinations]);
});

test.each([
  ['./other.md#top', 'halvet://resources/docs/other.md'],
  ['../../../b%20c.md', 'halvet://resources/b c.md'],
  ['HALVET://user//a/', 'halvet://user/a'],
  ['#top', undefined],
  ['/etc', undefined],
  ['https://x.test/a.md', undefined],
])('the link %s leads to %s', (target, uri) => expect(resolveMarkdownLinkTarget(target, PATH)).toBe(uri));

test.each([
  [' Getting started! ', 'getting-started'],
  ['退款（旧） - v2.0', '退款旧-v20'],
])('the heading "%s" has the anchor %s', (text, slug) => expect(headingSlug(text)).toBe(slug));

test('an image is loaded once, and one that arrives after the release gets no address', async () => {
  const load = vi.fn(async () => new Blob(['x']));
  const images = new MarkdownImages(load);
  const resources = images.addTo(
    new Map(),
    new Map([
      ['a', 'p.png'],
      ['b', 'p.png'],
      ['late', 'q.png'],
    ]),
  );
  expect(await resources.get('a')?.getObjectURL()).toBe(await resources.get('b')?.getObjectURL());
  expect(load).toHaveBeenCalledTimes(1);

  const late = resources.get('late')?.getObjectURL();
  images.release();
  await expect(late).rejects.toThrow('Markdown image unavailable');
});
