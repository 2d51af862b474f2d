import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { useKeptWhileReloading } from '@workspace-ui/context/use-kept-while-reloading';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import type { FileVersion } from '@workspace-ui/server/file-version';
import { listVersions, readVersionContent } from '@workspace-ui/server/versions';
import { useCallback, useMemo, useState } from 'react';
import { readConflictTrailer } from '../wiki-metadata/load-wiki-metadata';
import { diffLines } from './diff-lines';

interface FileHistoryOptions {
  uri: string;
  versioned: boolean;
  /** False for a file that isn't text: only its versions are listed. */
  showContent: boolean;
  startsComparing: boolean;
  requestOptions?: RequestOptions;
}

export type FileHistory = ReturnType<typeof useFileHistory>;

/** A file's versions, the selected one, the one that it is compared with, and their contents. */
export function useFileHistory(options: FileHistoryOptions) {
  const { uri, versioned, showContent, requestOptions } = options;
  const load = useCallback(
    (client: KxClient, request: RequestOptions) => listVersions(client, uri, versioned, request),
    [uri, versioned],
  );
  const list = useKeptWhileReloading(useRequestState(load, { requestOptions }), load);
  const versions = list.data ?? [];
  const [choice, setChoice] = useState<{ selectedId?: string; baseId?: string }>({});
  const [isCompareRequested, setCompareRequested] = useState(options.startsComparing);
  const [deletedIds, setDeletedIds] = useState<ReadonlySet<string>>(new Set());

  const selected = showContent
    ? (versions.find(({ id }) => id === choice.selectedId) ?? versions[0])
    : undefined;
  const chosenBase = versions.find((version) => version.id === choice.baseId && version !== selected);
  const base = selected && (chosenBase ?? versions[versions.indexOf(selected) + 1]);
  const compare = isCompareRequested && selected !== undefined;

  const markDeleted = useCallback((id: string) => setDeletedIds((ids) => new Set(ids).add(id)), []);
  const content = useVersionContent(selected, options, markDeleted);
  const baseContent = useVersionContent(compare ? base : undefined, options, markDeleted);

  const newer = content.data;
  const older = base ? baseContent.data : null;
  const changes = useMemo(
    () =>
      compare && newer !== undefined && older !== undefined ? diffLines(older ?? '', newer ?? '') : undefined,
    [compare, older, newer],
  );

  return {
    list,
    versions,
    deletedIds,
    selected,
    base,
    content,
    baseContent,
    compare,
    changes,
    identical: compare && base !== undefined && newer !== undefined && newer === older,
    select: (selectedId?: string) => setChoice({ selectedId }),
    selectBase: (baseId?: string) => setChoice({ ...choice, baseId }),
    setCompare: setCompareRequested,
  };
}

/** The content is null for a version in which the file was deleted. */
function useVersionContent(
  version: FileVersion | undefined,
  { versioned, requestOptions }: FileHistoryOptions,
  onDeleted: (id: string) => void,
) {
  const { id = '', snapshot = '', path = '' } = version ?? {};
  const load = useCallback(
    async (client: KxClient, request: RequestOptions) => {
      const stored = await readVersionContent(client, { snapshot, path }, request);
      if (!stored && !request.signal?.aborted) onDeleted(id);
      return stored && versioned ? (await readConflictTrailer(stored.text)).document : (stored?.text ?? null);
    },
    [id, snapshot, path, versioned, onDeleted],
  );
  return useRequestState(load, { requestOptions, enabled: version !== undefined });
}
