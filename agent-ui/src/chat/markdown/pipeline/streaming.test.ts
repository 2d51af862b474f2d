import { tests as specExamples } from 'commonmark-spec';
import type { RootContent } from 'hast';
import { toHtml } from 'hast-util-to-html';
import { expect, test } from 'vitest';
import { parseMarkdown } from '../parse-markdown';
import { collectDefinitions } from './definitions';
import { footnoteReferencesOf } from './html-converter';
import { MarkdownPipeline, runMarkdownPipeline } from './markdown-pipeline';
import { createStages, type PipelineOptions } from './pipeline-stages';
import { findOpenFence } from './source/fence-scanner';

const examples = specExamples.map(({ markdown }) => markdown.replaceAll('→', '\t'));
const repeat = (count: number, line: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => line(index)).join('');
const items = repeat(15, (index) => `- longer item ${index}\n`);
const rows = `| a | b |\n|---|--:|\n${repeat(15, (index) => `| ${index} | \`x\`<br>y |\n`)}`;
const lines = repeat(15, (index) => `a longer line ${index}\n${index % 7 ? '' : '\n'}`);

/** White space between blocks is the only thing that cutting may change. */
const serialize = (nodes: RootContent[]) => toHtml(nodes).replace(/>\s+</g, '><').trim();

/** Converts the text in one piece, without any of the pipeline's memory. */
function uncut(markdown: string, options: PipelineOptions): string {
  const { prepareSource, extensions, transform, converter } = createStages(options);
  const source = prepareSource(markdown);
  const nodes = transform(parseMarkdown(source, extensions).children, source, {
    inOpenFence: Boolean(findOpenFence(markdown)),
  });
  const definitions = collectDefinitions(nodes);
  return serialize([
    ...converter.convert(nodes, { definitions, earlierFootnotes: [] }),
    ...converter.convertFootnotes({ definitions, earlierFootnotes: footnoteReferencesOf(nodes) }),
  ]);
}

function expectEveryStepEqual(markdown: string, options: PipelineOptions, pieceLength: number): void {
  const pipeline = new MarkdownPipeline(options);
  for (let end = pieceLength; end < markdown.length + pieceLength; end += pieceLength) {
    const text = markdown.slice(0, end);
    expect(serialize(pipeline.update(text).htmlAst.children), JSON.stringify(text)).toBe(
      uncut(text, options),
    );
  }
}

test.each([
  ['a number that becomes a list item', '1. a\n\n2. b\n\nc\n'],
  ['a definition right above HTML', '[r]: /u\n<br>\n[r]\n\nx\n'],
  ['a tag that stays open', 'x <u>y\n\nz\n\nw</u>\n\nv\n\nend\n'],
  ['a fence that its list item closes', '- ```\n\n\nx\n\ny\n'],
  ['a late and a repeated definition', 'see [a] and ![b][A]\n\nmore\n\n[a]: /one "t"\n\n[a]: /two\n\n[a]\n'],
  [
    'footnotes that are defined out of order',
    'a[^2] b[^1]\n\nc[^2]\n\n[^1]: one[^2]\n\n[^2]: two\n\nd[^1]\n',
  ],
  ['display math that rewrites earlier text', 'a\n\n\\[\nx\n\ny\n\\]\n\nb\n'],
  ['a formula that turns out to be a note', 'a\n\n\\[1\\] b\n\n<pre>\n\\[x = 1\\]\n\nc\n</pre>\n\nd\n'],
  ['a long list that turns loose', `intro\n${items}\n${items}\n**end**\n\nx\n`],
  ['a long list with a late definition', `- [a]\n${items.replace('3', '[a]')}- [a]: /u\n${items}`],
  ['a long list with an open tag', `${items}- <u>x\n${items}\ny\n`],
  ['a long table', `${rows}\nafter\n\nx\n`],
  ['a long code block', `\`\`\`js\n\n${lines}\`\`\`\n\nafter\n\nx\n`],
  ['long blocks with CRLF', `\`\`\`\n${lines}\`\`\`\n\n${items}\n${rows}`.replaceAll('\n', '\r\n')],
])(
  '%s looks the same streamed as sent at once, after every character',
  (_, markdown) => {
    expectEveryStepEqual(markdown, {}, 1);
    expectEveryStepEqual(markdown, { autoFixSyntax: { autoFixEnding: true } }, 7);
  },
  60_000,
);

test.each<[string, PipelineOptions]>([
  ['the default options', {}],
  ['all HTML and indented code', { enabledHtmlTags: true, indentedCode: true }],
])(
  'the CommonMark examples, three in a row, stream as they convert whole, with %s',
  (_, options) => {
    for (const index of examples.keys()) {
      const markdown = [index, index * 7 + 1, index * 31 + 2]
        .map((at) => examples[at % examples.length])
        .join('\n');
      const pipeline = new MarkdownPipeline(options);
      for (let end = 1; end < markdown.length; end += 11) pipeline.update(markdown.slice(0, end));
      expect(serialize(pipeline.update(markdown).htmlAst.children), JSON.stringify(markdown)).toBe(
        uncut(markdown, options),
      );
    }
  },
  60_000,
);

test('a replaced text leaves nothing of the old one', () => {
  const pipeline = new MarkdownPipeline();
  for (const text of [
    `[a]\n\nb\n\n[a]: /u\n\n${items}`,
    `[a]\n\nb\n\n${items}`,
    `[a]\n\nb\n\n${items.replace('9', 'x')}`,
    '',
  ]) {
    expect(serialize(pipeline.update(text).htmlAst.children)).toBe(uncut(text, {}));
  }
});

test('a large text arrives in steps, with the definitions at its end applied to its start', () => {
  const markdown = `${repeat(400, (index) => `## [v${index}]\n\n${'Some words. '.repeat(6)}\n\n`)}${repeat(400, (index) => `[v${index}]: /${index}\n`)}`;
  const first = new MarkdownPipeline().update(markdown);
  expect(first.complete).toBe(false);
  expect(serialize(first.htmlAst.children)).toContain('v0');
  expect(serialize(runMarkdownPipeline({ markdown }).htmlAst.children)).toBe(uncut(markdown, {}));
}, 60_000);

test('finished blocks and list items are not converted again, and positions refer to the whole text', () => {
  const pipeline = new MarkdownPipeline();
  const lastList = (nodes: RootContent[]) => (nodes.at(-1) as { children: RootContent[] }).children;
  const before = pipeline.update(`# Title\n\n${items}`).htmlAst.children;
  const markdown = `# Title\n\n${items}- more`;
  const { htmlAst, markdownAst } = pipeline.update(markdown);
  expect(htmlAst.children[0]).toBe(before[0]);
  expect(lastList(htmlAst.children)[11]).toBe(lastList(before)[11]);
  expect(markdownAst).toEqual(runMarkdownPipeline({ markdown }).markdownAst);
  expect(markdownAst.children[1]?.position?.end).toEqual({ line: 18, column: 7, offset: markdown.length });
});
