import type { Root } from 'mdast';

export const SourcePluginPriority = { BeforeAll: -1, Normal: 0, AfterAll: 1 } as const;
export const TreePluginPriority = { BeforeAll: -2, Before: -1, Normal: 0, After: 1, AfterAll: 2 } as const;

export type EnabledHtmlTags = boolean | readonly string[];

export interface MarkdownPlugin<Value, Modifier> {
  name: string;
  config?: {
    priority?: number;
    /** Runs the plug-in only while the tail repair is on. */
    fixEndingOnly?: boolean;
  };
  modifier: Modifier | readonly Modifier[];
  before?(value: Value): void;
  after?(value: Value): void;
  beforeEach?(value: Value): void;
  afterEach?(value: Value): void;
}

type SourceModifier = (input: { source: string }) => string;

interface TreePluginContext {
  /** The whole text that was parsed. Node positions are offsets into it. */
  source: string;
  enabledHtmlTags: EnabledHtmlTags;
  fixEnding: boolean;
  /** Whether the tree is the end of the document. */
  isTail: boolean;
}

/** Changes the tree in place, or returns a replacement. */
// biome-ignore lint/suspicious/noConfusingVoidType: a modifier that works in place has no return statement
export type TreeModifier = (tree: Root, context: TreePluginContext) => Root | void;

export type MarkdownSourcePlugin = MarkdownPlugin<string, SourceModifier>;

/** Documents are parsed in pieces, so a tree plug-in sees a few blocks, list items or table rows at a time. */
export type MarkdownTreePlugin = MarkdownPlugin<Root, TreeModifier>;

/** A list runs after the default plug-ins; a function receives them and returns the list to run. */
export type PluginChoice<Plugin> = readonly Plugin[] | ((defaults: Plugin[]) => readonly Plugin[]);
