import type { MouseEvent } from 'react';
import type { AgenticMarkdownProps, MarkdownParsing } from '../../../chat/markdown/markdown-props';
import type { ImageOptions } from '../../../chat/markdown/slot-types';
import type { FileSizeOptions } from '../../admission/size-limits';

/**
 * How documents are parsed, in contrast to chat messages: authors wrap their paragraphs, indent code and
 * write HTML. Texts with one statement a line set `breaks`.
 */
export const DOCUMENT_PARSING: MarkdownParsing = { breaks: false, indentedCode: true, enabledHtmlTags: true };

/** Pictures keep their own size. The chat's default is a cropped thumbnail, which hides parts of a diagram. */
export const DOCUMENT_IMAGES: ImageOptions = { width: 'auto', height: 'auto', objectFit: 'contain' };

export interface MarkdownLinkInfo {
  url: string | undefined;
  fileName: string | undefined;
  fileType: string;
}

export interface MarkdownViewerOptions {
  fileSize?: FileSizeOptions;
  /** Passed on to `AgenticMarkdown`. Parsing and image options are merged with those for documents. */
  rendererProps?: Omit<AgenticMarkdownProps, 'markdown' | 'ref'>;
  /** With it, a click on any link goes only to this callback and never navigates. */
  onLinkClick?(event: MouseEvent<HTMLElement>, link: MarkdownLinkInfo): void;
  allowedLinkProtocols?: readonly string[];
  /**
   * Whether images from other servers load by themselves; the user has to click them otherwise. Called only if the
   * text has one. Without it, they load.
   */
  trustsImages?(): Promise<boolean>;
}
