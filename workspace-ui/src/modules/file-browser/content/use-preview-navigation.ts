import { trimResourceUri } from '@ui-base/resource-uri/halvet-uri';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useCallback, useState } from 'react';

export type PreviewNavigation = ReturnType<typeof usePreviewNavigation>;

const SUMMARY_FILE = /\/\.(abstract|overview)\.md$/;

/** A summary file opens as its directory. */
export const displayedUriOf = (uri: string): string =>
  SUMMARY_FILE.test(uri) ? trimResourceUri(uri.replace(SUMMARY_FILE, '/')) : uri;

/** Remembers each directory's summary level, and the anchor to scroll to on the very next arrival. */
export function usePreviewNavigation(currentUri: string | null) {
  const [levels, setLevels] = useState<ReadonlyMap<string, string>>(new Map());
  const [pending, setPending] = useState<{ target: string; anchor: string }>();
  const [seenUri, setSeenUri] = useState(currentUri);
  if (seenUri !== currentUri) {
    setSeenUri(currentUri);
    if (pending?.target !== currentUri) setPending(undefined);
  }
  const levelKey = levels.get(currentUri ?? '') ?? 'l0';
  const setLevel = useCallback(
    (uri: string, key: string) => setLevels((known) => new Map(known).set(uri, key)),
    [],
  );

  return {
    levelKey,
    anchor: pending?.target === currentUri ? pending.anchor : undefined,
    /** Returns the URI to open for a requested one, and chooses the level that a summary file stands for. */
    requestUri: useStableCallback((uri: string) => {
      const summary = SUMMARY_FILE.exec(uri)?.[1];
      if (summary) setLevel(displayedUriOf(uri), summary === 'abstract' ? 'l0' : 'l1');
      return displayedUriOf(uri);
    }),
    changeLevel: useStableCallback((key: string) => {
      if (!currentUri || key === levelKey) return;
      setLevel(currentUri, key);
      setPending(undefined);
    }),
    setAnchor: useCallback(
      (target: string, anchor?: string) => setPending(anchor ? { target, anchor } : undefined),
      [],
    ),
    consumeAnchor: useCallback(
      (target: string) => setPending((stored) => (stored?.target === target ? undefined : stored)),
      [],
    ),
  };
}
