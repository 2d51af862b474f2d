import { isHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useMemo, useState } from 'react';
import { type ImageInfo, ImageLoadStatus, type ImageProps } from '../slot-types';

/** Resolves the address that an image is loaded from, and tracks how loading goes. */
export function useImageSource({ src, imageOptions = {}, onImageRender }: ImageProps) {
  const { alt, forceHttps, processSrcBeforeLoad } = imageOptions;
  const written = (forceHttps ? src?.replace(/^http:\/\//, 'https://') : src) || null;
  // The browser can't load a resource by its URI.
  const loadable = written && !isHalvetUri(written) ? written : null;
  const [processed, setProcessed] = useState<{ written: string; result: string | null }>();
  const [outcome, setOutcome] = useState<{ src: string | null; status: ImageLoadStatus }>();

  useEffect(() => {
    if (!written || !processSrcBeforeLoad) return;
    let wanted = true;
    void Promise.resolve(written)
      .then(processSrcBeforeLoad)
      .catch(() => undefined)
      .then((result) => wanted && setProcessed({ written, result: result || loadable }));
    return () => {
      wanted = false;
    };
  }, [written, loadable, processSrcBeforeLoad]);

  // The unprocessed address isn't requested in the meantime: it may be relative to a file, not to the page.
  const result = processed?.written === written ? processed.result : null;
  const shown = processSrcBeforeLoad ? result : loadable;
  const status = outcome?.src === shown ? outcome.status : ImageLoadStatus.Loading;
  const info = useMemo<ImageInfo>(() => ({ src: shown, alt, status }), [shown, alt, status]);
  const report = useStableCallback((current: ImageInfo) => onImageRender?.(current));
  useEffect(() => void report(info), [info, report]);

  return { info, setStatus: (next: ImageLoadStatus) => setOutcome({ src: shown, status: next }) };
}
