/*
 * Shows the previewed image as a button and mounts a gallery dialog when it is pressed. The
 * gallery starts at the same image and takes its neighbours from a hook that lists the folder.
 * Failures of the previewed image go up to the caller, whereas those of a neighbour stay inside
 * the dialog.
 */
import { classNames } from '@ui-base/text/class-names';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import type { LoadImageGallery } from '../model/preview-media';
import { usePreviewTexts } from '../model/preview-texts';
import { ImageDialog, ImageNavigationArrows } from './image-dialog';
import { type ShownImage, useImageGallery } from './use-image-gallery';
import { useMediaLoadSpan } from './use-media-load-span';

interface PreviewImageProps {
  image: ShownImage;
  loadImageGallery?: LoadImageGallery;
  reports: boolean;
  onReady(): void;
  onFail(): void;
}

/** An image that a click enlarges into a dialog, which pages through the images of its folder. */
export function PreviewImage({ image, loadImageGallery, reports, onReady, onFail }: PreviewImageProps) {
  const text = usePreviewTexts();
  // Mounting the gallery is what lists the folder, so nothing is requested before the first click.
  // Closing unmounts it, which aborts the signal given to the loader.
  const [isEnlarged, setEnlarged] = useState(false);
  return (
    <>
      <button
        type="button"
        className={classNames(
          'kx-file-preview__image-button',
          /\.svg$/i.test(image.name) && 'kx-file-preview__image-button--vector',
        )}
        aria-label={`${text.previewImage}: ${image.name}`}
        onClick={() => setEnlarged(true)}
      >
        <img data-kx-preview-image src={image.src} alt={image.name} onLoad={onReady} onError={onFail} />
      </button>
      {isEnlarged && (
        <FolderGallery
          image={image}
          loadImageGallery={loadImageGallery}
          reports={reports}
          onClose={() => setEnlarged(false)}
          onFail={onFail}
        />
      )}
    </>
  );
}

type FolderGalleryProps = Omit<PreviewImageProps, 'onReady'> & { onClose(): void };

/**
 * Pages through the folder and measures how long the previewed image takes to appear in the
 * dialog. The steps are undefined at the ends of the list and while a neighbour is loading.
 */
function FolderGallery({ image, loadImageGallery, reports, onClose, onFail }: FolderGalleryProps) {
  const text = usePreviewTexts();
  const gallery = useImageGallery(image, loadImageGallery);
  const { current, previous, next } = gallery;
  // Undefined until an image in the dialog has loaded or failed; an empty object stands for
  // success.
  const [outcome, setOutcome] = useState<{ error?: Error }>();
  // Bound to the previewed image's address, not to `current.src`, so paging doesn't begin another
  // measurement.
  useMediaLoadSpan({
    kind: 'dialog',
    address: image.src,
    active: reports,
    ready: outcome !== undefined,
    error: outcome?.error,
  });

  // A neighbour that fails is only marked, and paging goes on. If the previewed image itself
  // fails, the outcome is committed synchronously, which lets the span's layout effect run before
  // `onFail` unmounts the dialog.
  const onError = () => {
    if (current.src !== image.src) return gallery.markFailed();
    // The failure of the whole preview removes this dialog, so its own span must be reported first.
    flushSync(() => setOutcome({ error: new Error('Image dialog resource could not be loaded') }));
    onFail();
  };

  return (
    <ImageDialog
      label={current.name}
      busy={gallery.pending}
      onPrevious={previous}
      onNext={next}
      onClose={onClose}
    >
      {current.src && (
        <img src={current.src} alt={current.name} onLoad={() => setOutcome({})} onError={onError} />
      )}
      <p className="kx-file-preview__image-dialog-caption">
        {current.name}
        <span role="status">{gallery.failed && ` · ${text.loadFailed}`}</span>
      </p>
      {gallery.hasNeighbours && <ImageNavigationArrows onPrevious={previous} onNext={next} />}
    </ImageDialog>
  );
}
