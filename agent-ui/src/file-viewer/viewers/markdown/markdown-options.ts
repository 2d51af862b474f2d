import type { MouseEvent } from 'react';
import type { AgenticMarkdownProps } from '../../../chat/markdown/markdown-props';
import type { FileSizeOptions } from '../../admission/size-limits';

export interface MarkdownLinkInfo {
  url: string | undefined;
  fileName: string | undefined;
  fileType: string;
}

export interface MarkdownViewerOptions {
  fileSize?: FileSizeOptions;
  /** Passed on to `AgenticMarkdown`. */
  rendererProps?: Omit<AgenticMarkdownProps, 'markdown' | 'ref'>;
  /** With it, a click on any link goes only to this callback and never navigates. */
  onLinkClick?(event: MouseEvent<HTMLElement>, link: MarkdownLinkInfo): void;
  allowedLinkProtocols?: readonly string[];
}
