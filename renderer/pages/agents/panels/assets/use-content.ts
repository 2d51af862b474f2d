import type { LocalContentResult } from '@shared/local-assets';
import { useEffect, useState } from 'react';
import type { Asset } from './asset';

export type ReadContent = (id: string) => Promise<LocalContentResult>;

/**
 * Returns a file's text or an error message, or undefined while loading. `known` caches successful reads
 * until the file changes. The calling component must be keyed by file.
 */
export function useContent(asset: Asset, known: Map<string, string>, read: ReadContent): string | undefined {
  const { id, updatedAt, preview } = asset;
  const key = `${id}:${updatedAt}`;
  const [text, setText] = useState(() => known.get(key));
  // biome-ignore lint/correctness/useExhaustiveDependencies: the component is keyed by file
  useEffect(() => {
    if (text !== undefined) return;
    read(id).then(
      ({ ok, content, error }) => {
        if (ok) known.set(key, content);
        setText(ok ? content : error || preview);
      },
      (error: Error) => setText(error.message),
    );
  }, []);
  return text;
}
