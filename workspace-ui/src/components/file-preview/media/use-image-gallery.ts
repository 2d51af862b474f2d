import { useEffect, useRef, useState } from 'react';
import type { GalleryImage, LoadImageGallery } from '../model/preview-media';
import { isOversizedImage } from './use-image-check';

export interface ShownImage {
  key: string;
  name: string;
  src: string;
}

interface GalleryState {
  images: readonly GalleryImage[];
  index: number;
  /** Absent for an image that failed to load. */
  src?: string;
  pending?: boolean;
  failed?: boolean;
}

/** Pages from `own` through the other images of its folder, holding one of them in memory at a time. */
export function useImageGallery(own: ShownImage, loadImageGallery?: LoadImageGallery) {
  const [state, setState] = useState<GalleryState>({ images: [], index: 0, src: own.src });
  const { images, index, src, pending = false, failed = false } = state;
  const ownIndex = useRef(-1);
  const lifetime = useRef<AbortSignal>(undefined);
  const markFailed = () => setState((last) => ({ ...last, failed: true }));

  // biome-ignore lint/correctness/useExhaustiveDependencies: the folder is listed once, when the dialog opens
  useEffect(() => {
    const controller = new AbortController();
    lifetime.current = controller.signal;
    loadImageGallery?.(controller.signal).then((list) => {
      const byKey = list.findIndex(({ key }) => key === own.key);
      ownIndex.current = byKey >= 0 ? byKey : list.findIndex(({ name }) => name === own.name);
      if (ownIndex.current >= 0) setState({ images: list, index: ownIndex.current, src: own.src });
    }, markFailed);
    return () => controller.abort();
  }, []);

  useEffect(() => {
    if (src && src !== own.src) return () => URL.revokeObjectURL(src);
  }, [src, own.src]);

  const goTo = async (target: number, image: GalleryImage) => {
    const signal = lifetime.current;
    if (!signal) return;
    if (target === ownIndex.current) return setState({ images, index: target, src: own.src });
    setState({ images, index, src, pending: true });
    try {
      const blob = await image.load(signal);
      if (await isOversizedImage(blob)) throw new RangeError('The image has too many pixels');
      if (!signal.aborted) setState({ images, index: target, src: URL.createObjectURL(blob) });
    } catch {
      // Moves on all the same, or one bad file would block the way to the images behind it.
      setState({ images, index: target, failed: true });
    }
  };
  const stepTo = (target: number) => {
    const image = images[target];
    return image && !pending ? () => void goTo(target, image) : undefined;
  };

  return {
    current: { name: images[index]?.name ?? own.name, src },
    hasNeighbours: images.length > 1,
    pending,
    failed,
    previous: stepTo(index - 1),
    next: stepTo(index + 1),
    markFailed,
  };
}
