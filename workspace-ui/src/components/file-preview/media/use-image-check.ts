import { useEffect, useState } from 'react';
import { CONFIRM_PIXELS, declaredPixels, IMAGE_HEADER_BYTES } from './image-dimensions';
import { isSvgBomb } from './svg-bomb';

/** Examines an image before it is shown: a small file can unpack to gigabytes of pixels. */
export function useImageCheck(image: Blob | undefined): 'pending' | 'oversized' | 'fine' {
  const [checked, setChecked] = useState<{ image: Blob; oversized: boolean }>();
  useEffect(() => {
    if (!image) return;
    let isWanted = true;
    void isOversizedImage(image).then((oversized) => isWanted && setChecked({ image, oversized }));
    return () => {
      isWanted = false;
    };
  }, [image]);
  if (!image) return 'fine';
  if (checked?.image !== image) return 'pending';
  return checked.oversized ? 'oversized' : 'fine';
}

export async function isOversizedImage(image: Blob): Promise<boolean> {
  try {
    const head = await image.slice(0, IMAGE_HEADER_BYTES).arrayBuffer();
    return declaredPixels(new Uint8Array(head)) > CONFIRM_PIXELS || (await isSvgBomb(image));
  } catch {
    // A file that can't be read fails again, visibly, in the image element.
    return false;
  }
}
