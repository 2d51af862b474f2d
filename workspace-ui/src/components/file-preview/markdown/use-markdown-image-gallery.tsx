/*
 * Opens an enlarged view of a clicked image and lets the reader step through its siblings. The
 * click handler collects the matching images from the page and stores them with the clicked one's
 * index; that state alone decides whether the dialog is rendered. Stepping replaces the index, and
 * closing sets the state to undefined.
 */
import { StepButton } from '@agent-ui/file-viewer/chrome/step-button';
import { type MouseEvent, useCallback, useState } from 'react';
import { ImageDialog } from '../media/image-dialog';
import { usePreviewTexts } from '../model/preview-texts';

interface Gallery {
  /**
   * Elements found at the moment of the click. The list isn't refreshed while the dialog is open.
   */
  images: readonly HTMLImageElement[];
  index: number;
}

/** Enlarges a clicked markdown image, and pages through the other images of the document. */
export function useMarkdownImageGallery() {
  const [gallery, setGallery] = useState<Gallery>();
  const open = useCallback((event: MouseEvent<HTMLElement>) => {
    const image = event.target;
    // A natural width of 0 means that there is no picture to enlarge yet, so the click keeps its
    // usual effect.
    if (!(image instanceof HTMLImageElement) || image.naturalWidth === 0) return;
    const images = imagesBeside(image);
    if (!images.includes(image)) return;
    event.preventDefault();
    event.stopPropagation();
    setGallery({ images, index: images.indexOf(image) });
  }, []);
  return { open, dialog: gallery && <GalleryDialog gallery={gallery} onChange={setGallery} /> };
}

/**
 * Siblings share the clicked image's class that ends in `__image`, which leaves out other pictures
 * in the viewer. Images still loading stay in the list, while failed ones are dropped.
 */
function imagesBeside(image: HTMLImageElement): HTMLImageElement[] {
  const viewer = image.closest('.kx-file-preview__viewer');
  const imageClass = [...image.classList].find((name) => name.endsWith('__image'));
  if (!viewer || !imageClass) return [image];
  return [...viewer.querySelectorAll('img')].filter(
    (other) => other.classList.contains(imageClass) && other.currentSrc && !hasFailed(other),
  );
}

const hasFailed = (image: HTMLImageElement) => image.complete && image.naturalWidth === 0;

function GalleryDialog({ gallery, onChange }: { gallery: Gallery; onChange(gallery?: Gallery): void }) {
  const text = usePreviewTexts();
  const { images, index } = gallery;
  const image = images[index];
  if (!image) return null;
  // Gives undefined past either end. With three images at index 2, `images[3]` is missing, so
  // there is no next step.
  const stepTo = (target: number) => images[target] && (() => onChange({ images, index: target }));
  const previous = stepTo(index - 1);
  const next = stepTo(index + 1);
  return (
    <ImageDialog
      label={text.previewImage}
      className="kx-file-preview__markdown-gallery"
      onPrevious={previous}
      onNext={next}
      onClose={() => onChange(undefined)}
    >
      <img
        src={image.currentSrc}
        alt={image.alt}
        width={Math.ceil(Math.max(image.naturalWidth, image.getBoundingClientRect().width))}
      />
      {images.length > 1 && (
        <div className="kx-file-preview__markdown-gallery-actions">
          <StepButton onStep={previous}>{text.previousImage}</StepButton>
          <span aria-live="polite">
            {index + 1} / {images.length}
          </span>
          <StepButton onStep={next}>{text.nextImage}</StepButton>
        </div>
      )}
    </ImageDialog>
  );
}
