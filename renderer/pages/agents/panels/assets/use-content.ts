import type { LocalContentResult } from '@shared/local-assets';
import { useEffect, useState } from 'react';
import type { Asset } from './asset';

export type ReadContent = (id: string) => Promise<LocalContentResult>;

/**
 * The text of one file, or why there is none; undefined while it is read. `known` keeps each text until its
 * file changes, but no failure. For a component that is made anew for each file.
 */
export function useContent(asset: Asset, known: Map<string, string>, read: ReadContent): string | undefined {
  const { id, updatedAt, preview } = asset;
  const key = `${id}:${updatedAt}`;
  const [text, setText] = useState(() => known.get(key));
  // biome-ignore lint/correctness/useExhaustiveDependencies: one component, one file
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
