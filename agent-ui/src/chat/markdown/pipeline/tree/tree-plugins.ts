import type { Parents, PhrasingContent, Root, Text } from 'mdast';
import {
  type EnabledHtmlTags,
  type MarkdownTreePlugin,
  type TreeModifier,
  TreePluginPriority,
} from '../plugin-types';
import { extraHtmlTags } from '../sanitize-schema';
import { normalizeBareAutolinks } from './bare-autolinks';
import { replaceNodes, walkNodes } from './walk-tree';

export interface TreePluginOptions {
  breaks: boolean;
  autolink: boolean;
  enabledHtmlTags: EnabledHtmlTags;
  enableDataSlot: boolean;
  aggressiveEmphasis: boolean;
}

/** Returns the default tree plug-ins in the order of their priorities. */
export function defaultTreePlugins(options: TreePluginOptions): MarkdownTreePlugin[] {
  const { BeforeAll, Before, Normal } = TreePluginPriority;
  const allowedTags = new Set(extraHtmlTags(options));
  return [
    plugin('escape_unsupported_html', BeforeAll, (tree) => {
      if (options.enabledHtmlTags !== true) escapeUnsupportedHtml(tree, allowedTags);
    }),
    options.aggressiveEmphasis &&
      plugin('space_flanking_strong', Before, (tree, { isTail }) => {
        if (isTail) strengthenDanglingRun(tree);
      }),
    options.autolink &&
      plugin('normalize_bare_autolink', Before, (tree, { source }) => normalizeBareAutolinks(tree, source)),
    options.breaks && plugin('soft_breaks', Normal, breakLines),
    !options.autolink && plugin('disable_autolink', Normal, unlinkAddresses),
  ].filter((entry) => entry !== false);
}

function plugin(name: string, priority: number, modifier: TreeModifier): MarkdownTreePlugin {
  return { name, config: { priority }, modifier };
}

function escapeUnsupportedHtml(tree: Root, allowedTags: ReadonlySet<string>): void {
  const blocks = new Set(tree.children);
  replaceNodes(tree, (node) => {
    if (node.type !== 'html') return undefined;
    const tag = /<\/?([a-z][\w-]*)/i.exec(node.value)?.[1]?.toLowerCase();
    if (tag && allowedTags.has(tag)) return undefined;
    const { value, position } = node;
    const literal: Text = { type: 'text', value, position };
    return [blocks.has(node) ? { type: 'paragraph', children: [literal], position } : literal];
  });
}

function strengthenDanglingRun(tree: Root): void {
  let last: { node: Text; parent: Parents } | undefined;
  walkNodes([tree], (node, parent) => {
    if (node.type === 'text' && parent) last = { node, parent };
  });
  if (!last || last.node.value.split(/\*\*|__/).length % 2) return;
  const { node, parent } = last;
  const [, prefix, rest] = /^(.*?)(?:\*\*|__)[ \t]+(\S[^\n]*)$/s.exec(node.value) ?? [];
  const value = rest?.replace(/^[*_ \t]+/, '');
  if (!value) return;
  const strong: PhrasingContent = { type: 'strong', children: [{ type: 'text', value }] };
  const replacement: PhrasingContent[] = prefix ? [{ type: 'text', value: prefix }, strong] : [strong];
  replaceNodes(parent, (child) => (child === node ? replacement : [child]));
}

function breakLines(tree: Root): void {
  replaceNodes(tree, (node) => {
    if (node.type !== 'text' || !node.value.includes('\n')) return undefined;
    return node.value
      .split(/\r?(\n)/)
      .filter(Boolean)
      .map((value) => (value === '\n' ? { type: 'break' } : { type: 'text', value }));
  });
}

function unlinkAddresses(tree: Root): void {
  replaceNodes(tree, (node) => {
    if (node.type !== 'link' || node.children.length !== 1) return undefined;
    const [label] = node.children;
    return label?.type === 'text' && label.value === node.url ? [label] : undefined;
  });
}
