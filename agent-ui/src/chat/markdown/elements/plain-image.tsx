import { classNames } from '@ui-base/text/class-names';
import type { Element } from 'hast';
import type { CSSProperties } from 'react';
import { useMarkdownRenderContext } from '../render-context';
import { ImageLoadStatus, type ImageProps } from '../slot-types';
import { useImageSource } from './use-image-source';

export function PlainImage(props: ImageProps) {
  const { objectFit = 'cover', objectPosition = 'center', ...options } = props.imageOptions ?? {};
  const size = sizeInDocument(props.raw);
  const { width = 400, height = 256 } = size ?? options;
  const { prefix } = useMarkdownRenderContext();
  const { info, setStatus } = useImageSource(props);
  if (!info.src && props.usePlaceholder) return props.placeholder;
  return (
    <span
      className={classNames(`${prefix}__image-shell`, options.centered && `${prefix}__image-shell--center`)}
      style={size?.shell}
    >
      {props.children ?? (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the click is only reported; the image is not a control
        <img
          className={classNames(`${prefix}__image`, options.squareContainer && `${prefix}__image--square`)}
          src={info.src ?? undefined}
          alt={info.alt ?? ''}
          width={width}
          height={height}
          style={{ objectFit, objectPosition, ...size?.image }}
          onLoad={() => setStatus(ImageLoadStatus.Success)}
          onError={() => setStatus(ImageLoadStatus.Failed)}
          onClick={(event) => props.onImageClick?.(event, info)}
          onContextMenu={props.onImageContextMenu}
          onMouseEnter={props.onImageMouseEnter}
        />
      )}
      {options.showTitle && info.alt && <span className={`${prefix}__image-title`}>{info.alt}</span>}
    </span>
  );
}

interface ImageSize {
  width: number | string;
  height: number | string;
  shell?: CSSProperties;
  image?: CSSProperties;
}

/** Returns the size that an `img` tag asks for. */
function sizeInDocument(raw: Element | undefined): ImageSize | undefined {
  const { width, height } = raw?.properties ?? {};
  if (!width && !height) return undefined;
  const size = { width: String(width ?? 'auto'), height: String(height ?? 'auto') };
  // The shell is as wide as the picture, so a share of the line's width has to be the shell's.
  if (size.width.endsWith('%')) return { ...size, width: '100%', shell: { width: size.width } };
  // Where the line is too short for the picture, both sides shrink.
  const isFixed = Number(width) > 0 && Number(height) > 0;
  return isFixed ? { ...size, image: { height: 'auto', aspectRatio: `${width} / ${height}` } } : size;
}
