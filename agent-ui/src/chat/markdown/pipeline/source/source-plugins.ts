import { type MarkdownSourcePlugin, SourcePluginPriority } from '../plugin-types';
import { replaceOutsideCode } from './code-ranges';
import { lineStart } from './fence-scanner';
import { repairStreamingTail } from './repair-tail';

export interface SourcePluginOptions {
  smartypants: boolean;
  autoFixEnding: boolean;
  aggressiveEmphasis: boolean;
  latexMath: boolean;
  dollarMath: boolean;
}

const ATTRIBUTE = String.raw`[ \t]+[a-z_:][\w:.-]*(?:[ \t]*=[ \t]*(?:"[^"\n]*"|'[^'\n]*'|[^\s"'=<>\x60]+))?`;
const BLOCK_START = String.raw`\x60{3}|~{3}|#{1,6}(?:\s|$)|>|[-+*][ \t]|\d+[.)][ \t]|[-*_]{3}[-*_ \t]*$`;
const TAG_BEFORE_BLOCK = new RegExp(
  String.raw`^([ \t]*)</?[a-z][\w:-]*(?:${ATTRIBUTE})*[ \t]*/?>[ \t]*\r?\n(?=[ \t]*(?:${BLOCK_START}))`,
  'gim',
);
/** The hyphens of a thematic break or of a table's delimiter row are syntax, not punctuation. */
const RULE_OR_PUNCTUATION = /^[ \t>|:-]*---[ \t|:-]*$|\.\.\.|--/gm;

/** Returns the default source plug-ins in the order of their priorities. */
export function defaultSourcePlugins(options: SourcePluginOptions): MarkdownSourcePlugin[] {
  const repairTail: MarkdownSourcePlugin = {
    name: 'repair_tail',
    config: { priority: SourcePluginPriority.BeforeAll, fixEndingOnly: true },
    modifier: ({ source }) => repairStreamingTail(source, options.aggressiveEmphasis),
  };
  // With dollar math on, the parser reads `\(…\)` itself.
  const pandocMath = (source: string) =>
    options.dollarMath ? rewriteDisplayMath(source) : rewriteInlineMath(rewriteDisplayMath(source));
  return [
    options.autoFixEnding && repairTail,
    plugin('normalize_whitespace', normalizeWhitespace),
    plugin('normalize_standalone_html_boundaries', separateTagFromBlock),
    options.latexMath && plugin('pandoc_math', pandocMath),
    options.smartypants && plugin('smartypants', smartenPunctuation),
  ].filter((entry) => entry !== false);
}

function plugin(name: string, rewrite: (source: string) => string): MarkdownSourcePlugin {
  return {
    name,
    config: { priority: SourcePluginPriority.Normal },
    modifier: ({ source }) => rewrite(source),
  };
}

function normalizeWhitespace(source: string): string {
  return replaceOutsideCode(source, /[ \t]{3,}/g, ({ 0: blanks, index }) => {
    const before = source.slice(lineStart(source, index), index);
    // Blanks behind a quote or list marker are indentation, which nested blocks are measured against.
    const isIndentation = /^[ \t>]*(?:[-+*]|\d+[.)])?$/.test(before);
    return isIndentation || !/\S/.test(source.charAt(index + blanks.length)) ? blanks : '  ';
  });
}

function separateTagFromBlock(source: string): string {
  return replaceOutsideCode(source, TAG_BEFORE_BLOCK, ([line, indent]) => `${line}${indent}\n`);
}

function rewriteDisplayMath(source: string): string {
  return replaceOutsideCode(source, /\\\[((?:(?!\\\[).|(?<=\\)\\\[)*?)\\\]/gs, (match) => {
    const [written, tex = ''] = match;
    const before = source.slice(lineStart(source, match.index), match.index);
    const endsLine = /[ \t]*(?:\r?\n|$)/y;
    endsLine.lastIndex = match.index + written.length;
    const isFenced =
      /^[ \t>]*$/.test(before) && /^[ \t]*\r?\n(?:.*\n)?[ \t>]*$/s.test(tex) && endsLine.test(source);
    if (isFenced) return `$$${tex}$$`;
    if (/\n\s*\n/.test(tex)) return written;
    // Across lines, `$$` would open a math block that never closes and swallows the rest of the text.
    return `$$${tex.replace(/\r?\n[ \t>]*/g, ' ')}$$`;
  });
}

function rewriteInlineMath(source: string): string {
  return replaceOutsideCode(source, /\\\((.*?)\\\)/gs, ([, tex]) => `$${tex}$`);
}

function smartenPunctuation(source: string): string {
  return replaceOutsideCode(
    source,
    RULE_OR_PUNCTUATION,
    ([mark]) => ({ '...': '…', '--': '—' })[mark] ?? mark,
  );
}
