import { runMarkdownPipeline } from '@agent-ui/chat/markdown/pipeline/markdown-pipeline';
import { visit } from 'unist-util-visit';
import { expect, test } from 'vitest';
import { kbimagePlugin } from './kbimage-plugin';
import { directoryLinkPolicy } from './preview-markdown-options';

function imagesOf(markdown: string): string[] {
  const { htmlAst } = runMarkdownPipeline({
    markdown,
    enabledHtmlTags: true,
    astPlugins: [kbimagePlugin],
  });
  const images: string[] = [];
  visit(htmlAst, 'element', ({ tagName, properties }) => {
    if (tagName === 'img') images.push(`${properties.alt} ${decodeURI(String(properties.src))}`);
  });
  return images;
}

test.each([
  [
    'a plain image',
    '![a](halvet://r/图.png) ![b](https://x.test/b.png)',
    ['a halvet://r/图.png', 'b https://x.test/b.png'],
  ],
  [
    'a reference far from its definition',
    `![a][p]\n\n${'text\n\n'.repeat(6000)}[p]: halvet://r/a.png`,
    ['a halvet://r/a.png'],
  ],
  [
    'lines after a kbimage element',
    '<div><kbimage>x</KBIMAGE>\n![a"](halvet://r/1.png)\n![b](halvet://r/2.png)\ntext\n![c](halvet://r/3.png)',
    ['a" halvet://r/1.png', 'b halvet://r/2.png'],
  ],
])('%s keeps its source through the renderer', (_, markdown, images) =>
  expect(imagesOf(markdown)).toEqual(images),
);

test.each([
  ['#top', true, true],
  ['other.md', false, true],
  [' Halvet://resources', false, true],
  ['//x.test', false, false],
  ['https://x.test', false, false],
])('the panel takes the link "%s" for anchors: %s, for resources: %s', (href, anchors, resources) => {
  const takes = (['anchors', 'resources'] as const).map((mode) => directoryLinkPolicy(mode)(href) !== true);
  expect(takes).toEqual([anchors, resources]);
});
