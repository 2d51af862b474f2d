/*
 * Picks the best picture for an attachment and falls back step by step: an image shows itself, a
 * video shows its cover or first frame, and the rest get the icon for their kind. A source counts
 * only with an http, https, data or blob scheme; without one, images and videos end at the icon
 * too.
 */
import './media-tag.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { classNames } from '@ui-base/text/class-names';
import type { CSSProperties } from 'react';
import {
  isDisplayableSrc,
  type MediaTagType,
  mimeTypeFromUrl,
  UNPREVIEWABLE_VIDEO_TYPES,
} from './file-types';
import { AudioIcon, GenericFileIcon, ImageFileIcon, PdfFileIcon, VideoFileIcon } from './media-icons';
import { MediaImage } from './media-image';

export interface MediaTagIconProps {
  type?: MediaTagType;
  src?: string;
  videoCoverSrc?: string;
  /** Overrides the MIME type that is guessed from `src`. */
  fileType?: string;
  className?: string;
  style?: CSSProperties;
}

const ICONS = {
  image: ImageFileIcon,
  video: VideoFileIcon,
  audio: AudioIcon,
  pdf: PdfFileIcon,
  file: GenericFileIcon,
};

/** Renders the thumbnail of an image or video, or else the icon of the file's kind. */
export function MediaTagIcon({ type, src, videoCoverSrc, fileType, className, style }: MediaTagIconProps) {
  const classes = classNames(useBlockClass('mediaTagIcon'), className);
  const source = isDisplayableSrc(src) ? src : undefined;

  if (type === 'image' && source) {
    const spinner = (
      <span className={classes} style={style}>
        <LoadingIcon />
      </span>
    );
    return <MediaImage src={source} className={classes} style={style} loadingNode={spinner} />;
  }
  // An AVI skips even its cover and gets the icon. `fileType` decides when given, otherwise the
  // extension does, and an unknown type counts as playable.
  if (
    type === 'video' &&
    source &&
    !UNPREVIEWABLE_VIDEO_TYPES.includes(fileType || mimeTypeFromUrl(source) || '')
  ) {
    if (videoCoverSrc)
      return <img src={videoCoverSrc} alt="" loading="lazy" className={classes} style={style} />;
    if (drawsFirstFrame())
      return <video src={source} muted playsInline preload="metadata" className={classes} style={style} />;
  }
  // `hasOwn` keeps a stray value such as `constructor` from finding an inherited member.
  if (!type || !Object.hasOwn(ICONS, type)) return null;
  const Icon = ICONS[type];
  return (
    <span className={classes} style={style}>
      <Icon />
    </span>
  );
}

/** Safari and iOS leave a video blank until it plays. */
function drawsFirstFrame(): boolean {
  const agent = navigator.userAgent;
  // Chrome's user agent mentions Safari as well, so other browsers are ruled out by name. On an
  // iPhone the device test below still refuses them.
  const isSafari = agent.includes('Safari') && !/CriOS|Chrome|FxiOS/.test(agent);
  return !isSafari && !/iPhone|iPod|iPad/.test(agent);
}
