import { isAbortError } from '@shared/thrown-values';
import { startTransition, useEffect, useRef, useState } from 'react';
import type { PreviewAdmission } from '../admission/preview-admission';
import type { ContentResource } from '../readers/content-resource';
import { decodeForPreview } from './decode-for-preview';

export interface DecodedText {
  /** Empty while loading and after an error. */
  text: string;
  loading: boolean;
  error?: unknown;
}

const LOADING: DecodedText = { text: '', loading: true };

/** A viewer gets other content only as a later reading of its file, so the earlier text stays until then. */
export function useDecodedText(content: ContentResource, admission?: PreviewAdmission): DecodedText {
  const [decoded, setDecoded] = useState(LOADING);
  const hasText = useRef(false);

  useEffect(() => {
    let wanted = true;
    decodeForPreview(content, admission).then(
      (text) => {
        if (!wanted) return;
        const show = () => setDecoded({ text, loading: false });
        // A long rest must not block the page in which the user reads already.
        if (hasText.current) startTransition(show);
        else show();
        hasText.current = true;
      },
      (error: unknown) => {
        if (wanted && !isAbortError(error)) setDecoded({ text: '', loading: false, error });
      },
    );
    return () => {
      wanted = false;
    };
  }, [content, admission]);

  return decoded;
}
