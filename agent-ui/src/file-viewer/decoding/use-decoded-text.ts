import { isAbortError } from '@shared/thrown-values';
import { useEffect, useState } from 'react';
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

export function useDecodedText(content: ContentResource, admission?: PreviewAdmission): DecodedText {
  const [result, setResult] = useState<{ content: ContentResource; decoded: DecodedText }>();

  useEffect(() => {
    let wanted = true;
    decodeForPreview(content, admission).then(
      (text) => {
        if (wanted) setResult({ content, decoded: { text, loading: false } });
      },
      (error: unknown) => {
        if (wanted && !isAbortError(error))
          setResult({ content, decoded: { text: '', loading: false, error } });
      },
    );
    return () => {
      wanted = false;
    };
  }, [content, admission]);

  return result?.content === content ? result.decoded : LOADING;
}
