import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { ValueStore } from '@ui-base/state/value-store';
import { isTimeout, joinSignals } from '@workspace-ui/client/request-options';
import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { revealInTree } from './reveal-in-tree';
import { SingleChildDescents } from './single-child-descents';
import { treeEntryMetadata } from './tree-entry-metadata';
import type { EntryRow } from './tree-row';
import type { TreeSession } from './tree-session';
import {
  attachOperations,
  type DirectoryTreeOptions,
  useDirectoryListingTree,
} from './use-directory-listing-tree';

export type BrowserTree = ReturnType<typeof useBrowserTree>;

/** The tree's session, `null` when it could not be set up, or nothing while it is being set up. */
type SessionSlot = ValueStore<TreeSession | null | undefined>;

/** A directory tree that can also reveal a node, opens chains of single directories, and knows its entries. */
export function useBrowserTree(options: DirectoryTreeOptions) {
  const { rootUri } = options;
  const { session, dirs, ...tree } = useDirectoryListingTree(options);
  const { identifyUri, monitoring, error } = tree;
  const metadata = useMemo(() => treeEntryMetadata(rootUri, dirs, identifyUri), [rootUri, dirs, identifyUri]);
  useMemo(() => attachOperations(metadata.metadataRows, monitoring), [metadata, monitoring]);

  const [slot] = useState<SessionSlot>(() => new ValueStore<TreeSession | null | undefined>(undefined));
  useEffect(() => slot.set(session ?? (error ? null : undefined)), [slot, session, error]);

  const running = useRef<AbortController>(undefined);
  const cancelReveal = useCallback(() => running.current?.abort(), []);
  useEffect(() => cancelReveal, [cancelReveal]);

  const reveal = useCallback(
    async (target: string, passive = false): Promise<boolean> => {
      cancelReveal();
      const controller = new AbortController();
      running.current = controller;
      const current = await whenSettled(slot, controller.signal);
      if (!current) return false;
      const signal = joinSignals(controller.signal, current.signal);
      try {
        return await revealInTree(current, target, passive, signal);
      } catch (failure) {
        if (signal.aborted && !isTimeout(signal.reason)) return false;
        throw failure;
      }
    },
    [slot, cancelReveal],
  );

  const descents = useMemo(() => session && new SingleChildDescents(session), [session]);
  const toggleExpand = useStableCallback(async (row: EntryRow) => {
    if (row.disabled) return;
    cancelReveal();
    await descents?.toggleExpand(row);
  });

  return { ...tree, ...metadata, toggleExpand, reveal, cancelReveal };
}

/** A host may open a resource right after mounting, before the request scope is resolved. */
function whenSettled(slot: SessionSlot, signal: AbortSignal): Promise<TreeSession | null | undefined> {
  return new Promise((resolve) => {
    const check = () => {
      if (slot.getSnapshot() === undefined && !signal.aborted) return;
      unsubscribe();
      resolve(slot.getSnapshot());
    };
    const unsubscribe = slot.subscribe(check);
    signal.addEventListener('abort', check, { once: true });
    check();
  });
}
