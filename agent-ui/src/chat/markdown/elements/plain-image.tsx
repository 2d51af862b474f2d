import { classNames } from '@ui-base/text/class-names';
import { useMarkdownRenderContext } from '../render-context';
import { ImageLoadStatus, type ImageProps } from '../slot-types';
import { useImageSource } from './use-image-source';

export function PlainImage(props: ImageProps) {
  const {
    width = 400,
    height = 256,
    objectFit = 'cover',
    objectPosition = 'center',
    ...options
  } = props.imageOptions ?? {};
  const { prefix } = useMarkdownRenderContext();
  const { info, setStatus } = useImageSource(props);
  if (!info.src && props.usePlaceholder) return props.placeholder;
  return (
    <span
      className={classNames(`${prefix}__image-shell`, options.centered && `${prefix}__image-shell--center`)}
    >
      {props.children ?? (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the click is only reported; the image is not a control
        <img
          className={classNames(`${prefix}__image`, options.squareContainer && `${prefix}__image--square`)}
          src={info.src ?? undefined}
          alt={info.alt ?? ''}
          width={width}
          height={height}
          style={{ objectFit, objectPosition }}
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
