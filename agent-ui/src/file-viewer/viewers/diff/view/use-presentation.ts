/*
 * Computes the presentation of a text entry in an effect and holds the result in state. Until it
 * arrives, a presentation already stored with the diff is used.
 */
import { useEffect, useState } from 'react';
import type { DiffOptions } from '../diff-options';
import type { DiffDocument, DiffEntry, EntryPresentation } from '../patch/diff-document';
import { entryPresentationKey, prepareEntryPresentation } from '../patch/entry-presentation';

/** Returns the presentation of a text entry, or nothing while it is being computed. */
export function usePresentation(
  diff: DiffDocument,
  entry: DiffEntry | undefined,
  options: DiffOptions,
  reportError: (failure: unknown) => void,
): EntryPresentation | undefined {
  const [ready, setReady] = useState<{ entry: DiffEntry; presentation: EntryPresentation }>();
  useEffect(() => {
    if (entry?.kind !== 'text') return;
    const request = new AbortController();
    // After the cleanup has aborted a request, both outcomes are ignored, so a slow result can't
    // replace that of a later entry.
    prepareEntryPresentation(diff, entry, options, request.signal).then(
      (presentation) => request.signal.aborted || setReady({ entry, presentation }),
      (error) => request.signal.aborted || reportError(error),
    );
    return () => request.abort();
  }, [diff, entry, options, reportError]);
  if (!entry) return undefined;
  // Only the entry is compared, so after a change of options the earlier presentation stays until
  // the new one is ready.
  return ready?.entry === entry
    ? ready.presentation
    : diff.presentations.get(entryPresentationKey(entry, options));
}
