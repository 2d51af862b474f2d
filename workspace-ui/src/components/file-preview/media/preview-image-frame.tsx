/*
 * Wraps the preview and reads the size label off the image element when its load event passes
 * through.
 */
import './preview-image-frame.css';
import { type ReactNode, type Ref, type SyntheticEvent, useState } from 'react';

interface PreviewImageFrameProps {
  elementRef?: Ref<HTMLDivElement>;
  children: ReactNode;
}

/** Shows the pixel size of the previewed image in a corner, once that image has loaded. */
export function PreviewImageFrame({ elementRef, children }: PreviewImageFrameProps) {
  const [size, setSize] = useState<string>();
  // Load events don't bubble, hence the capture handler. The marker attributes keep out other
  // images, such as a neighbour shown in the enlarged dialog, which would overwrite the size.
  const noteSize = ({ target }: SyntheticEvent) => {
    if (
      target instanceof HTMLImageElement &&
      target.closest('[data-file-viewer-image], [data-kx-preview-image]')
    ) {
      setSize(`${target.naturalWidth} × ${target.naturalHeight}`);
    }
  };
  return (
    <div ref={elementRef} className="kx-file-preview__image-frame" onLoadCapture={noteSize}>
      {children}
      {size && <span className="kx-file-preview__image-size">{size}</span>}
    </div>
  );
}
