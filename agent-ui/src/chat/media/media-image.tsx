/*
 * Shows one image or a list of them, and swaps in converted copies of HEIC and TIFF sources as
 * they become ready. Empty sources are dropped, the rest pass through the conversion hook, and the
 * count decides the markup: several go into a wrapper, one is a bare image. A source that can't be
 * shown yet leaves an empty box or the loading node.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import {
  type ComponentProps,
  type CSSProperties,
  type ReactNode,
  type SyntheticEvent,
  useState,
} from 'react';
import { needsImageConversion } from './conversion/displayable-image';
import { useDisplaySrcList } from './use-display-src-list';

export interface MediaImageProps {
  src?: string | string[];
  alt?: string;
  className?: string;
  style?: CSSProperties;
  /** Keeps a press on the image from starting a drag of the list around it. */
  dragIgnore?: boolean;
  imgProps?: ComponentProps<'img'>;
  fallbackSrc?: string;
  autoConvert?: boolean;
  /** Shown while a single HEIC or TIFF source is being converted. */
  loadingNode?: ReactNode;
  onLoad?(url: string, index?: number): void;
  onError?(source: string, index: number | undefined, event: SyntheticEvent): void;
}

export function MediaImage({
  src,
  alt = '',
  className,
  style,
  dragIgnore,
  imgProps,
  fallbackSrc,
  autoConvert = true,
  loadingNode,
  onLoad,
  onError,
}: MediaImageProps) {
  const listImageClass = useBlockClass('preview-component-image-viewer-index-appearance-1');
  const sources = [src ?? []].flat().filter(Boolean);
  const urls = useDisplaySrcList(sources, autoConvert);
  // Holds the displayed URLs that failed, so that the fallback replaces just those and a new URL
  // gets a fresh try.
  const [failed, setFailed] = useState<string[]>([]);

  const image = (url: string, own: ComponentProps<'img'>, index?: number) => (
    <img
      key={index}
      src={fallbackSrc && failed.includes(url) ? fallbackSrc : url}
      alt={alt}
      data-drag-ignore={dragIgnore || undefined}
      onLoad={() => onLoad?.(url, index)}
      onError={(event) => {
        // Reports the original source, not a converted blob URL. Both lists have the same order
        // and length, so the index fits either.
        onError?.(sources[index ?? 0]!, index, event);
        setFailed((known) => (known.includes(url) ? known : [...known, url]));
      }}
      {...own}
    />
  );

  if (urls.length > 1) {
    const own = { ...imgProps, className: classNames(listImageClass, imgProps?.className) };
    const entry = (url: string, index: number) =>
      isShowable(url) ? image(url, own, index) : <div key={index} />;
    return (
      <div className={className} style={style}>
        {urls.map(entry)}
      </div>
    );
  }
  const [url = ''] = urls;
  // For a single image, a class or style in `imgProps` replaces the component's own, whereas the
  // list above merges the classes.
  if (isShowable(url)) return image(url, { className, style, ...imgProps });
  return (needsImageConversion(url) && loadingNode) || <div className={className} style={style} />;
}

const isShowable = (url: string) => URL.canParse(url) && !needsImageConversion(url);
