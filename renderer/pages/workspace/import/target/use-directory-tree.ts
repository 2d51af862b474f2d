import { textIn } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { canonicalHalvetUri, ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { useObservable } from '@ui-base/state/use-observable';
import { useEffect, useState } from 'react';
import { messageOf } from '../flow/message-of';
import { normalizeTargetDirectory } from '../flow/resource-roots';
import { type DirectoryChildren, DirectoryTreeStore } from './directory-tree-store';

/** A child directory whose name is being typed. */
export interface CreateDraft {
  parentUri: string;
  value: string;
  errorMessage?: string;
  isLoading?: boolean;
}

export type DirectoryTreeModel = ReturnType<typeof useDirectoryTree>;

/** The most entries, files included, that the main process asks the server for. */
const LISTING_LIMIT = 100;

/** Browses and creates directories on the server. Each mount starts with a fresh tree. */
export function useDirectoryTree(
  resourceRootUris: string[],
  initialUri: string,
  language: InterfaceLanguage,
) {
  const text = textIn(language);
  const [store] = useState(
    () =>
      new DirectoryTreeStore({
        resourceRootUris,
        initialUri,
        loadError: text(
          '加载子目录失败，请确认连接正常',
          'Failed to load subdirectories. Please check your connection.',
        ),
        loadChildren: (uri) => listSubdirectories(uri, text('加载目录失败', 'Failed to load directories')),
      }),
  );
  const state = useObservable(store);
  const [createDraft, setCreateDraft] = useState<CreateDraft>();

  useEffect(() => {
    const showing = new AbortController();
    void store.loadInitialPath(showing.signal);
    return () => showing.abort();
  }, [store]);

  async function confirmDraft(): Promise<void> {
    if (!createDraft) return;
    const { parentUri, value } = createDraft;
    const refuse = (errorMessage: string) => setCreateDraft({ parentUri, value, errorMessage });
    const name = value.trim();
    if (['', '.', '..'].includes(name) || /[/\\]/.test(name)) {
      return refuse(text('目录名不能包含斜杠或为空', 'Directory name cannot be empty or contain slashes'));
    }
    const path = `${parentUri}/${name}`;
    setCreateDraft({ parentUri, value, isLoading: true });
    const { ok, error } = await DesktopApi.workbench
      .createDirectory(path)
      .catch((cause) => ({ ok: false, error: messageOf(cause) }));
    if (!ok) return refuse(error || text('创建目录失败', 'Failed to create directory'));
    store.addCreated(parentUri, { path, name });
    setCreateDraft(undefined);
  }

  return { store, state, createDraft, setCreateDraft, confirmDraft };
}

async function listSubdirectories(uri: string, fallbackError: string): Promise<DirectoryChildren> {
  const { ok, entries, error } = await DesktopApi.workbench.listDir(normalizeTargetDirectory(uri));
  if (!ok) throw new Error(error || fallbackError);
  const children = entries
    .filter((entry) => entry.isDir && entry.uri.startsWith(ROOT_URI))
    .map((entry) => ({ path: canonicalHalvetUri(entry.uri), name: entry.name }))
    // A directory that lists itself would be drawn without end.
    .filter(({ path }) => !`${uri}/`.startsWith(`${path}/`));
  return { children, partial: entries.length >= LISTING_LIMIT };
}
