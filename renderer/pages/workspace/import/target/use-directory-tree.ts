import { useObservable } from '@ui-base/state/use-observable';
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useLayoutEffect, useState } from 'react';
import { type DirectoryShowing, type DirectoryTreeEntry, DirectoryTreeStore } from './directory-tree-store';

interface DirectoryTreeOptions extends Omit<DirectoryShowing, 'signal'> {
  isVisible: boolean;
  /** Stops the loading of the current showing. */
  signal?: AbortSignal;
  createEntry(uri: string, parentUri: string): DirectoryTreeEntry;
}

/** The state and operations of a `DirectoryTree`. Each time it becomes visible, it starts afresh. */
export function useDirectoryTree(options: DirectoryTreeOptions) {
  const { initialUri, isVisible, signal: ownerSignal, loadError, createEntry } = options;
  const resourceRootUris = useShallowStable(options.resourceRootUris);
  const loadChildren = useStableCallback(options.loadChildren);
  const [store] = useState(() => new DirectoryTreeStore());

  useLayoutEffect(() => {
    if (!isVisible) return;
    const showing = new AbortController();
    const signal = ownerSignal ? AbortSignal.any([showing.signal, ownerSignal]) : showing.signal;
    void store.show({ resourceRootUris, initialUri, signal, loadError, loadChildren });
    return () => showing.abort();
  }, [store, resourceRootUris, initialUri, isVisible, ownerSignal, loadError, loadChildren]);

  return {
    resourceRootUris,
    state: useObservable(store),
    onSelectDirectory: store.select,
    onToggleDirectory: store.toggle,
    onDirectoryCreated: (parentUri: string, uri: string) =>
      store.addCreated(parentUri, createEntry(uri, parentUri)),
  };
}
