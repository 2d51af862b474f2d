import type { LinkPolicy } from '@agent-ui/chat/markdown/slot-types';
import type {
  MarkdownLinkInfo,
  MarkdownViewerOptions,
} from '@agent-ui/file-viewer/viewers/markdown/markdown-options';
import type { MouseEvent } from 'react';
import type { DirectoryLinks, LinkHandler } from '../model/viewer-settings';
import { kbimagePlugin } from './kbimage-plugin';
import { MarkdownHeading } from './markdown-heading';

export interface MarkdownHostOptions {
  /** Without it, `onLinkClick` gets every link. */
  directoryLinks?: DirectoryLinks;
  onLinkClick?: LinkHandler;
  onImageClick?(event: MouseEvent<HTMLElement>): void;
  resolveImage?(src: string): Promise<string>;
  trustsImages?(): Promise<boolean>;
  /** Breaks lines where the text does. */
  keepsLineEnds?: boolean;
}

/** How the panel renders markdown: which links it handles, and where images come from. */
export function previewMarkdownOptions(host: MarkdownHostOptions): MarkdownViewerOptions {
  const {
    directoryLinks,
    onLinkClick,
    onImageClick,
    resolveImage,
    trustsImages,
    keepsLineEnds = false,
  } = host;
  const opensResources = directoryLinks ? directoryLinks === 'resources' : onLinkClick !== undefined;
  const forwardClick =
    onLinkClick &&
    ((event: MouseEvent, { url = '', fileName, fileType = 'markdown' }: Partial<MarkdownLinkInfo>) =>
      onLinkClick(event, { url, fileName, fileType }));
  return {
    onLinkClick: directoryLinks ? undefined : forwardClick,
    trustsImages,
    allowedLinkProtocols: opensResources ? ['halvet'] : undefined,
    rendererProps: {
      slots: { Header: MarkdownHeading },
      linkPolicy: directoryLinks && directoryLinkPolicy(directoryLinks),
      eventCallbacks: { onImageClick, onLinkClick: directoryLinks && forwardClick },
      parsing: { breaks: keepsLineEnds },
      astPlugins: [kbimagePlugin],
      imageOptions: {
        preview: false,
        processSrcBeforeLoad: resolveImage,
      },
    },
  };
}

/** The panel takes `#` links and, in `resources` mode, links to other files. Web links stay with the renderer. */
export function directoryLinkPolicy(mode: DirectoryLinks): Extract<LinkPolicy, (href: string) => unknown> {
  return (href) => {
    const target = href.trim();
    const scheme = /^([a-z][a-z\d+.-]*):/i.exec(target)?.[1]?.toLowerCase();
    const isResource =
      target !== '' && !target.startsWith('//') && (scheme === undefined || scheme === 'halvet');
    const isOurs = target.startsWith('#') || (mode === 'resources' && isResource);
    return isOurs ? { render: true, callback: true, navigation: 'callback' } : true;
  };
}
