import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { directoryEntryRow, type EntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { type RequestState, useRequestState } from '@workspace-ui/context/use-request-state';
import { COMPILE_TARGET_TAG, type ResourceTags, readResourceTags } from '@workspace-ui/server/files';
import { isMemoryUri } from '@workspace-ui/server/path-rules';
import { useCallback, useMemo } from 'react';
import type { DashboardKind } from '../model/dashboard-descriptor';

/** The server's attributes of the selected node, which the tree may not have listed yet. */
export interface DashboardHintState {
  hint: RequestState<ResourceTags>;
  canonicalUri?: string;
  /** The tree's entries that aren't denied, plus the selected node when the hint marks it as a wiki root. */
  knownRows: readonly EntryRow[];
  isFile: boolean;
}

interface DashboardHintOptions {
  uri?: string;
  rows: readonly EntryRow[];
  dashboardKinds?: readonly DashboardKind[];
  resourceType: 'file' | 'directory' | 'unknown';
  generation: number;
  requestOptions?: RequestOptions;
}

export function useDashboardHint(options: DashboardHintOptions): DashboardHintState {
  const { uri = '', rows, dashboardKinds, resourceType, generation, requestOptions } = options;
  const isMemoryFile = resourceType !== 'directory' && isMemoryUri(uri);
  const enabled = uri !== '' && !isMemoryFile && (dashboardKinds?.includes('wiki') ?? true);
  const load = useCallback(
    (client: KxClient, request: RequestOptions) => readResourceTags(client, uri, request),
    [uri],
  );
  const hint = useRequestState(load, { requestOptions, generation, enabled });

  const listed = useMemo(() => rows.filter((row) => !row.disabled), [rows]);
  const wikiRoot = hint.data?.tags.includes(COMPILE_TARGET_TAG) ? hint.data : undefined;
  const knownRows = useMemo(
    () =>
      wikiRoot
        ? [...listed, directoryEntryRow({ uri: wikiRoot.uri, tags: [...wikiRoot.tags], isDir: true })]
        : listed,
    [listed, wikiRoot],
  );
  return { hint, canonicalUri: hint.data?.uri ?? options.uri, knownRows, isFile: resourceType === 'file' };
}
