import { useState } from 'react';
import { PlainImage } from '../../../chat/markdown/elements/plain-image';
import type { ImageInfo, ImageProps } from '../../../chat/markdown/slot-types';
import { ImagePreview } from '../image/image-preview';

/** The markdown renderer's image: a click shows it over the whole window. */
export function ImageLightbox(props: ImageProps) {
  const [enlarged, setEnlarged] = useState<ImageInfo>();
  return (
    <>
      <PlainImage
        {...props}
        onImageClick={(event, image) => {
          props.onImageClick?.(event, image);
          if (props.imageOptions?.preview ?? true) setEnlarged(image);
        }}
      />
      {enlarged?.src && (
        <ImagePreview src={enlarged.src} alt={enlarged.alt} onClose={() => setEnlarged(undefined)} />
      )}
    </>
  );
}
