import type { Element } from 'hast';
import type {
  ComponentProps,
  ComponentType,
  CSSProperties,
  MouseEvent,
  ReactElement,
  ReactNode,
} from 'react';

export const CodeBlockActionKey = { DarkSwitch: 'dark_switch', Copy: 'copy', Expand: 'expand' } as const;

export const MermaidActionKey = {
  ZoomIn: 'zoom_in',
  ZoomOut: 'zoom_out',
  ZoomReset: 'zoom_reset',
  Download: 'download',
  Copy: 'copy',
} as const;

export const ImageLoadStatus = { Loading: 'loading', Success: 'success', Failed: 'failed' } as const;
export type ImageLoadStatus = (typeof ImageLoadStatus)[keyof typeof ImageLoadStatus];

export const LinkRenderMode = { wiki: 'wiki', normal: 'normal', pelk: 'pelk' } as const;
export type LinkRenderMode = (typeof LinkRenderMode)[keyof typeof LinkRenderMode];

export type StreamStatus = 'loading' | 'done';

/** Where in the HTML tree a slot is rendered. */
interface SlotPlace {
  /** The ancestors, nearest first. */
  parents?: readonly Element[];
  raw?: Element;
}

export interface ContainerSlotProps extends SlotPlace {
  className?: string;
  children?: ReactNode;
  node?: Element;
}

/** A header button: the built-in one of `key` when `target` is null, else the caller's own. */
export interface HeaderAction {
  key: string;
  target: ReactElement | ComponentType | null;
}

/** A list is appended to the built-in actions; a function receives them and returns the list to show. */
export type HeaderActions = readonly HeaderAction[] | ((builtIn: HeaderAction[]) => readonly HeaderAction[]);

export interface CodeBlockProps extends SlotPlace {
  className?: string;
  code: string;
  language: string;
  /** The text after the language in the fence. The word `wrap` makes long lines wrap. */
  meta?: string;
  showHeader?: boolean;
  loading?: boolean;
  /** The initial colour choice. Without it the block follows the theme. */
  dark?: boolean;
  showDarkSwitch?: boolean;
  showLineNumbers?: boolean;
  defaultExpanded?: boolean;
  onCopyCode?(code: string, language: string): void;
  onDarkChange?(dark: boolean): void;
  onExpandChange?(expanded: boolean): void;
  onPreview?(code: string): void;
  onShow?(language: string): void;
}

export interface CodeBlockHeaderProps {
  language: string;
  code: string;
  meta?: string;
  loading?: boolean;
  dark?: boolean;
  defaultDark?: boolean;
  expanded?: boolean;
  copied?: boolean;
  left?: ReactNode;
  actions?: HeaderActions;
  onCopyCode?(code: string, language: string): void;
  onCopyClick?(): void;
  onExpandToggle?(): void;
  onDarkChange?(dark: boolean): void;
}

export interface CodeBlockHighlighterProps {
  code: string;
  language: string;
  dark?: boolean;
  showLineNumbers?: boolean;
}

export interface CodeBarTexts {
  expandedFinishedText?: string;
  unExpandFinishedText?: string;
  codeBarLoadingText?: string;
}

export interface GroupedCode {
  code: string;
  language: string;
}

export interface CodeBarProps extends SlotPlace, CodeBarTexts {
  loading?: boolean;
  showBar?: boolean;
  defaultExpand?: boolean;
  codeBlocks?: readonly GroupedCode[];
  onCodeBarExpandChange?(expanded: boolean): void;
  onCodeBarMounted?(): void;
  children(expanded: boolean): ReactNode;
}

export interface LinkPolicyRecord {
  /** False shows the text without a link. */
  render?: boolean;
  /** True passes `onLinkClick` and the unfiltered address to the link. */
  callback?: boolean;
  /** "callback" hands clicks to `onLinkClick` instead of following the link. */
  navigation?: 'callback' | 'default';
}

export type LinkPolicy = boolean | LinkPolicyRecord | ((href: string) => boolean | LinkPolicyRecord);

interface LinkClickInfo {
  url: string | undefined;
  parsedUrl: URL | undefined;
  exts: { type: LinkRenderMode };
  openLink(url?: string): void;
}

export interface LinkProps extends SlotPlace {
  href?: string;
  originalHref?: string;
  title?: string;
  type?: 'markdown';
  children?: ReactNode;
  linkPolicy?: LinkPolicy;
  allowedLinkProtocols?: readonly string[];
  onLinkClick?(event: MouseEvent<HTMLElement>, info: LinkClickInfo): void;
  onOpenLink?(url?: string): void;
  onSendMessage?(message: string): void;
  onLinkRender?(info: { url: string; parsedUrl: URL | undefined }): void;
}

export interface ImageOptions {
  width?: number | string;
  height?: number | string;
  objectFit?: CSSProperties['objectFit'];
  objectPosition?: CSSProperties['objectPosition'];
  alt?: string;
  forceHttps?: boolean;
  processSrcBeforeLoad?(src: string): Promise<string | null | undefined>;
  centered?: boolean;
  squareContainer?: boolean;
  showTitle?: boolean;
  /** Read by the lightbox only. */
  preview?: boolean;
}

export interface ImageInfo {
  src: string | null;
  alt: string | undefined;
  status: ImageLoadStatus;
}

export interface ImageProps extends SlotPlace {
  src?: string | null;
  imageOptions?: ImageOptions;
  /** Replaces the image element. */
  children?: ReactNode;
  placeholder?: ReactNode;
  usePlaceholder?: boolean;
  onImageClick?(event: MouseEvent<HTMLElement>, info: ImageInfo): void;
  onImageRender?(info: ImageInfo): void;
  onImageContextMenu?(event: MouseEvent<HTMLElement>): void;
  onImageMouseEnter?(event: MouseEvent<HTMLElement>): void;
}

export interface TexProps extends SlotPlace {
  tex: string;
  mode?: 'inline' | 'display';
  className?: string;
}

export type MermaidRenderType = 'diagram' | 'source';

export interface MermaidFeatures {
  source: boolean;
  zoom: boolean;
  download: boolean;
  copy: boolean;
}

export interface MermaidOptions {
  features?: Partial<MermaidFeatures>;
  defaultRenderType?: MermaidRenderType;
  config?: Record<string, unknown>;
  /** The shortest time between the starts of two renders while the diagram is streaming. */
  throttleMs?: number;
  actions?: HeaderActions;
  /** False leaves out pictures that would be fetched from a server. */
  remoteImages?: boolean;
}

export interface MermaidProps extends SlotPlace {
  code: string;
  meta?: string;
  streamStatus?: StreamStatus;
  options?: MermaidOptions;
  className?: string;
  onCopyCode?(code: string, kind: 'mermaid'): void;
  onRenderTypeChange?(type: MermaidRenderType, code: string): void;
  onDownload?(code: string, format: 'png'): void;
  onRenderError?(error: unknown, code: string): void;
  /** Opens a link of the diagram as the renderer opens its own links. */
  onFollowLink?(event: MouseEvent<HTMLElement>, href: string): void;
}

interface SlotsWrapperProps {
  type: SlotName;
  props: object;
  children: ReactNode;
}

export interface SlotsErrorFallbackProps {
  type: SlotName;
  props: object;
  error: unknown;
  onReset(): void;
}

export interface SlotProps {
  SlotsErrorFallback: SlotsErrorFallbackProps;
  SlotsWrapper: SlotsWrapperProps;
  BreakLine: SlotPlace & { className?: string; style?: CSSProperties };
  Tex: TexProps;
  Mermaid: MermaidProps;
  CodeBlockHighlighter: CodeBlockHighlighterProps;
  CodeBlock: CodeBlockProps;
  CodeBlockHeader: CodeBlockHeaderProps;
  CodeBar: CodeBarProps;
  Table: SlotPlace & ComponentProps<'div'>;
  Image: ImageProps;
  Indicator: SlotPlace & { className?: string };
  Paragraph: SlotPlace & ComponentProps<'div'> & { forceBrInterSpacing?: boolean };
  Link: LinkProps;
  Emphasis: ContainerSlotProps;
  Strong: ContainerSlotProps;
  Header: ContainerSlotProps;
  List: ContainerSlotProps;
  Blockquote: ContainerSlotProps;
}

export type SlotName = keyof SlotProps;

/** The components that render each construct. A slot that is set to `undefined` renders nothing. */
export type MarkdownSlots = { [Name in SlotName]?: ComponentType<SlotProps[Name]> };
