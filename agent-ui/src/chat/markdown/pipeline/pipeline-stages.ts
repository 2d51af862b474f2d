import type { Code, RootContent } from 'mdast';
import type { MarkdownParsing } from '../markdown-props';
import type { MarkdownExtension } from '../parse-markdown';
import { HtmlConverter } from './html-converter';
import type { MarkdownSourcePlugin, MarkdownTreePlugin, PluginChoice } from './plugin-types';
import { choosePlugins, runPlugins } from './run-plugins';
import { buildSanitizeSchema } from './sanitize-schema';
import { defaultSourcePlugins } from './source/source-plugins';
import { defaultTreePlugins } from './tree/tree-plugins';
import { startOf, walkNodes } from './tree/walk-tree';

export interface PipelineOptions extends MarkdownParsing {
  sourcePlugins?: PluginChoice<MarkdownSourcePlugin>;
  astPlugins?: PluginChoice<MarkdownTreePlugin>;
  enableDataSlot?: boolean;
  allowedLinkProtocols?: readonly string[];
  /** Makes the ids of footnotes unique on the page. */
  documentId?: string;
}

/** The steps from markdown to HTML for one set of options. None of them keeps any state. */
export interface PipelineStages {
  prepareSource(markdown: string): string;
  extensions: MarkdownExtension[];
  /** Annotates freshly parsed nodes and runs the tree plug-ins over them. */
  transform(nodes: RootContent[], source: string, tail?: { inOpenFence: boolean }): RootContent[];
  converter: HtmlConverter;
}

export function createStages(options: PipelineOptions): PipelineStages {
  const repair = typeof options.autoFixSyntax === 'object' ? options.autoFixSyntax : {};
  const fixEnding = repair.autoFixEnding === true;
  const settings = {
    autoFixEnding: fixEnding,
    aggressiveEmphasis: repair.aggressiveEmphasis === true,
    smartypants: options.smartypants === true,
    latexMath: options.latexMath !== false,
    dollarMath: options.dollarMath !== false,
    indentedCode: options.indentedCode === true,
    breaks: options.breaks !== false,
    autolink: options.autolink !== false,
    enabledHtmlTags: options.enabledHtmlTags ?? false,
    enableDataSlot: options.enableDataSlot === true,
    allowedLinkProtocols: options.allowedLinkProtocols,
  };
  const sourcePlugins = choosePlugins(defaultSourcePlugins(settings), options.sourcePlugins, fixEnding);
  const treePlugins = choosePlugins(defaultTreePlugins(settings), options.astPlugins, fixEnding);
  const extensions: MarkdownExtension[] = [
    'autolinks',
    'asciiAutolinks',
    'doubleTildeStrikethrough',
    'tables',
  ];
  if (options.footnote !== false) extensions.push('footnotes');
  if (settings.dollarMath) extensions.push('math');
  if (settings.dollarMath && settings.latexMath) extensions.push('parenthesisMath');
  if (!settings.indentedCode) extensions.push('noIndentedCode');

  return {
    extensions,
    converter: new HtmlConverter(buildSanitizeSchema(settings), options.documentId ?? 'document'),
    prepareSource: (markdown) =>
      // The parser skips a byte order mark without counting it, which would shift every position.
      runPlugins(sourcePlugins, markdown.replace(/^\ufeff/, ''), (modify, source) => modify({ source })),
    transform(children, source, tail) {
      annotate(children, source, tail?.inOpenFence ?? false);
      const context = {
        source,
        enabledHtmlTags: settings.enabledHtmlTags,
        fixEnding,
        isTail: tail !== undefined,
      };
      return runPlugins(
        treePlugins,
        { type: 'root', children },
        (modify, tree) => modify(tree, context) ?? tree,
      ).children;
    },
  };
}

function annotate(nodes: RootContent[], source: string, inOpenFence: boolean): void {
  const setProperties = (node: RootContent, properties: Record<string, string | string[]>) => {
    node.data = { ...node.data, hProperties: { ...node.data?.hProperties, ...properties } };
  };
  let lastCode: Code | undefined;
  walkNodes(nodes, (node) => {
    if (node.type === 'code') lastCode = node;
    if (node.type === 'code' && node.meta) setProperties(node, { dataMeta: node.meta });
    if (node.type === 'inlineMath' && source.startsWith('$$', startOf(node))) {
      setProperties(node, { className: ['language-math', 'math-display'] });
    }
  });
  if (lastCode && inOpenFence) setProperties(lastCode, { dataStreamStatus: 'loading' });
}
