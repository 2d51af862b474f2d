import type { Root } from 'mdast';
import { fromMarkdown, type Options } from 'mdast-util-from-markdown';
import { gfmAutolinkLiteralFromMarkdown } from 'mdast-util-gfm-autolink-literal';
import { gfmFootnoteFromMarkdown } from 'mdast-util-gfm-footnote';
import { gfmStrikethroughFromMarkdown } from 'mdast-util-gfm-strikethrough';
import { gfmTableFromMarkdown } from 'mdast-util-gfm-table';
import { gfmTaskListItemFromMarkdown } from 'mdast-util-gfm-task-list-item';
import { mathFromMarkdown } from 'mdast-util-math';
import { cjkFriendlyExtension } from 'micromark-extension-cjk-friendly';
import { gfmStrikethroughCjkFriendly } from 'micromark-extension-cjk-friendly-gfm-strikethrough';
import { gfmAutolinkLiteral } from 'micromark-extension-gfm-autolink-literal';
import { gfmFootnote } from 'micromark-extension-gfm-footnote';
import { gfmTable } from 'micromark-extension-gfm-table';
import { gfmTaskListItem } from 'micromark-extension-gfm-task-list-item';
import { asciiAutolinks } from './pipeline/ascii-autolinks';
import { dollarMath, parenthesisMath } from './pipeline/dollar-math';
import { timeLimit } from './pipeline/time-limit';

export type MarkdownExtension = keyof typeof EXTENSIONS;

interface Extension {
  syntax: NonNullable<Options['extensions']>[number];
  tree?: NonNullable<Options['mdastExtensions']>[number];
}

/** CommonMark doesn't end bold text between Chinese punctuation and a letter, as in `**重点：**内容`. */
const CHINESE_EMPHASIS = cjkFriendlyExtension();

const EXTENSIONS = {
  autolinks: { syntax: gfmAutolinkLiteral(), tree: gfmAutolinkLiteralFromMarkdown() },
  /** Must follow `autolinks`. */
  asciiAutolinks: { syntax: asciiAutolinks() },
  footnotes: { syntax: gfmFootnote(), tree: gfmFootnoteFromMarkdown() },
  strikethrough: { syntax: gfmStrikethroughCjkFriendly(), tree: gfmStrikethroughFromMarkdown() },
  doubleTildeStrikethrough: {
    syntax: gfmStrikethroughCjkFriendly({ singleTilde: false }),
    tree: gfmStrikethroughFromMarkdown(),
  },
  tables: { syntax: gfmTable(), tree: gfmTableFromMarkdown() },
  taskLists: { syntax: gfmTaskListItem(), tree: gfmTaskListItemFromMarkdown() },
  math: { syntax: dollarMath(), tree: mathFromMarkdown() },
  /** Needs `math` as well. */
  parenthesisMath: { syntax: parenthesisMath() },
  noIndentedCode: { syntax: { disable: { null: ['codeIndented'] } } },
} satisfies Record<string, Extension>;

/** The extensions that make up GFM. */
export const GFM: readonly MarkdownExtension[] = [
  'autolinks',
  'footnotes',
  'strikethrough',
  'tables',
  'taskLists',
];

/**
 * Parses CommonMark with the given extensions into an mdast tree with positions. Throws a `RangeError` for a text
 * that is nested too deeply, or that takes longer than `limitMs`.
 */
export function parseMarkdown(
  source: string,
  extensions: readonly MarkdownExtension[] = [],
  limitMs?: number,
): Root {
  const chosen: Extension[] = extensions.map((name) => EXTENSIONS[name]);
  return fromMarkdown(source, {
    extensions: [
      CHINESE_EMPHASIS,
      ...chosen.map(({ syntax }) => syntax),
      ...(limitMs ? [timeLimit(limitMs)] : []),
    ],
    mdastExtensions: chosen.flatMap(({ tree }) => tree ?? []),
  });
}
