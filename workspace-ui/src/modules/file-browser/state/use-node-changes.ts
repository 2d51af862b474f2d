import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import { withSignal } from '@workspace-ui/client/request-options';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';
import { readStat } from '@workspace-ui/server/files';
import { normalizeTimestamp } from '@workspace-ui/server/normalize-timestamp';
import { useEffect, useEffectEvent, useRef, useState } from 'react';

interface NodeChangeOptions {
  client: KxClient | undefined;
  uri: string | null;
  /** The node's entry in the latest listing. */
  listed?: DirectoryEntry;
  requestOptions: RequestOptions;
}

/** Counts how often a refreshed listing has shown that the current node was changed or deleted. */
export function useNodeChanges({ client, uri, listed, requestOptions }: NodeChangeOptions): number {
  const [changes, setChanges] = useState(0);
  const isListed = listed !== undefined;
  const updatedAt = normalizeTimestamp(listed?.modTime);
  const last = useRef<{ uri: string | null; isListed: boolean; updatedAt?: string }>(undefined);

  // A listing may hold only the first pages of a directory, so a missing entry alone proves nothing.
  const isDeleted = useEffectEvent(async (signal: AbortSignal) => {
    if (!client || !uri) return false;
    return readStat(client, uri, withSignal(requestOptions, signal)).then(
      () => false,
      (error) => !signal.aborted && isMissingResourceError(error),
    );
  });

  useEffect(() => {
    const before = last.current?.uri === uri ? last.current : undefined;
    last.current = { uri, isListed, updatedAt: updatedAt ?? before?.updatedAt };
    const note = () => setChanges((count) => count + 1);
    if (isListed || !before?.isListed) {
      if (before?.updatedAt && updatedAt && before.updatedAt !== updatedAt) note();
      return;
    }
    const controller = new AbortController();
    void isDeleted(controller.signal).then((deleted) => deleted && note());
    return () => controller.abort();
  }, [uri, isListed, updatedAt]);

  return changes;
}
