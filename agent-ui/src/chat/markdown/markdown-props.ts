import type { Element, RootContent } from 'hast';
import type { Root } from 'mdast';
import type { ComponentPropsWithoutRef, ReactNode, Ref } from 'react';
import type { MarkdownCopy } from './markdown-copy';
import type { HopInfo } from './markdown-node-type';
import type { InsertedElement, TextSlot } from './pipeline/inserted-elements';
import type {
  EnabledHtmlTags,
  MarkdownSourcePlugin,
  MarkdownTreePlugin,
  PluginChoice,
} from './pipeline/plugin-types';
import type {
  CodeBarTexts,
  GroupedCode,
  ImageOptions,
  ImageProps,
  LinkPolicy,
  LinkProps,
  MarkdownSlots,
  MermaidOptions,
  MermaidProps,
} from './slot-types';
import type { SmoothTextOptions } from './typewriter';

/** All of these are on by default, except `indentedCode`, `smartypants`, `enabledHtmlTags` and the tail repair. */
export interface MarkdownParsing {
  breaks?: boolean;
  autoSpacing?: boolean;
  autolink?: boolean;
  footnote?: boolean;
  dollarMath?: boolean;
  latexMath?: boolean;
  indentedCode?: boolean;
  /** With `autoFixEnding`, constructs that are cut off at the end of the text render as if they were complete. */
  autoFixSyntax?: boolean | { autoFixEnding?: boolean; aggressiveEmphasis?: boolean };
  smartypants?: boolean;
  enabledHtmlTags?: EnabledHtmlTags;
}

export interface MarkdownEventCallbacks
  extends Pick<LinkProps, 'onLinkClick' | 'onSendMessage' | 'onLinkRender'>,
    Pick<ImageProps, 'onImageClick' | 'onImageRender'> {
  onCopyCodeBlock?(code: string, language: string): void;
  onCodeBlockPreview?(code: string, language: string): void;
  onCodeBlockShowEvent?(language: string): void;
  onCodeBarExpandChange?(expanded: boolean, language: string, index: number): void;
  onCodeBarMounted?(index: number): void;
  onMermaidRenderTypeChange?: MermaidProps['onRenderTypeChange'];
  onMermaidDownload?: MermaidProps['onDownload'];
  onMermaidRenderError?: MermaidProps['onRenderError'];
}

export interface CodeBarSettings extends CodeBarTexts {
  finished?: boolean;
  showCodeBar?: boolean;
  defaultExpand?: boolean;
  autoHideCodeHeaderLanguage?: string | readonly string[];
}

export interface TableSpillover {
  enabled?: boolean;
  forceDisabled?: boolean;
  outerInlineSize?: string;
  innerInlineSize?: string;
  outsidePaddingInlineStart?: string;
  outsidePaddingInlineEnd?: string;
  insidePaddingInlineEnd?: string;
}

interface HtmlHookInput {
  tagName: string;
  props: Record<string, unknown>;
  node: Element;
  currentHTML: string;
  childrenHTML: string;
}

interface DataSlotInput {
  display: 'inline' | 'block';
  type: string;
  value: unknown;
  alt: string | undefined;
  children: ReactNode;
}

/** The props that decide how the HTML tree is rendered. */
export interface MarkdownRenderOptions {
  allowedLinkProtocols?: readonly string[];
  linkPolicy?: LinkPolicy;
  imageOptions?: ImageOptions;
  mermaidOptions?: MermaidOptions;
  codeBarConfig?: CodeBarSettings | ((group: { codeBlocks: readonly GroupedCode[] }) => CodeBarSettings);
  showCodeLineNumbers?: boolean;
  defaultCodeBlockExpanded?: boolean;
  adjacentCodeAsGroup?: boolean;
  forceBrInterSpacing?: boolean;
  slots?: MarkdownSlots;
  catchSlotsError?: boolean;
  eventCallbacks?: MarkdownEventCallbacks;
  insertedElements?: readonly InsertedElement[];
  renderHtml?(input: HtmlHookInput & { children: ReactNode }): ReactNode;
  renderRawHtml?(
    input: HtmlHookInput & { parents: readonly Element[]; renderRest(node: RootContent): ReactNode },
  ): ReactNode;
  renderDataSlot?(input: DataSlotInput): ReactNode;
}

export interface AgenticMarkdownHandle {
  getRootElement(): HTMLDivElement | null;
  /** Shows the whole text at once. */
  flushSmoothCursor(): void;
}

/** Lists and records are compared by their entries. Keep functions stable: a new one renders every block again. */
export interface AgenticMarkdownCoreProps
  extends MarkdownRenderOptions,
    Omit<ComponentPropsWithoutRef<'div'>, 'translate' | 'children'> {
  ref?: Ref<AgenticMarkdownHandle>;
  /** The full text received so far. */
  markdown: string;
  theme?: 'default' | 'tarvessa';
  smooth?: boolean | SmoothTextOptions;
  showIndicator?: boolean;
  showEllipsis?: boolean;
  parsing?: MarkdownParsing;
  sourcePlugins?: PluginChoice<MarkdownSourcePlugin>;
  astPlugins?: PluginChoice<MarkdownTreePlugin>;
  textSlots?: readonly TextSlot[];
  tableSpillover?: boolean | TableSpillover;
  autoFitRTL?: boolean;
  /** Copies code, formulas and diagrams as their source text. */
  enhancedCopy?: boolean;
  translate?: Partial<MarkdownCopy>;
  onAstChange?(ast: Root): void;
  onHop?(hop: HopInfo): void;
  /** Called once for each text, when all of it is shown. */
  onFinished?(): void;
}

export interface AgenticMarkdownProps extends AgenticMarkdownCoreProps {
  /** How often the module of a lazily loaded slot is tried. */
  retryTimes?: number;
  retryInterval?: number | ((failedAttempt: number) => number);
}
