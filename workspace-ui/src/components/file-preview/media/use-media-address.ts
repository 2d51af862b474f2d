/*
 * Turns a preview source into something a media element can load. Text or bytes become a blob with
 * an object URL; otherwise the source's own URL is used.
 */
import { useLayoutEffect, useMemo, useState } from 'react';
import type { PreviewSource } from '../model/preview-source';
import type { MediaKind } from '../model/source-kind';

/** Returns an address for the source's text or bytes, which is revoked with them, or else its own URL. */
export function useMediaAddress(source: PreviewSource, kind: MediaKind, loading: boolean) {
  const { content, file, url } = source;
  // The file name is consulted only when there is no file type.
  const isSvg = kind === 'image' && /svg/i.test(source.fileType || source.fileName);
  // Text wins over the file, even when it is empty.
  const blob = useMemo(() => {
    if (loading) return undefined;
    return content === undefined ? file : new Blob([content], { type: isSvg ? 'image/svg+xml' : file?.type });
  }, [loading, content, file, isSvg]);

  const [made, setMade] = useState<{ blob: Blob; address: string }>();
  useLayoutEffect(() => {
    if (!blob) return;
    const address = URL.createObjectURL(blob);
    setMade({ blob, address });
    return () => URL.revokeObjectURL(address);
  }, [blob]);

  // An address made for an earlier blob is withheld, since its cleanup revokes it.
  if (blob) return { isBlob: true, address: made?.blob === blob ? made.address : undefined };
  return { isBlob: false, address: loading ? undefined : url };
}
