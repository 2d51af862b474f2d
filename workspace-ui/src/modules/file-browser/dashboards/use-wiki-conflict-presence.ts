import { type IdentifyUri, isSameOrDescendant } from '@ui-base/resource-uri/tree-uri';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { CompileTargetEntry } from '@workspace-ui/compile/compile-targets';
import type { EntryRow, TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import { COMPILE_TARGET_TAG } from '@workspace-ui/server/files';
import { CONFLICT_TAG, type WikiConflictSummary } from '@workspace-ui/server/wiki-conflicts';
import { useCallback, useMemo, useState } from 'react';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';
import { clampToRoot, conflictScanRoots, listWikiConflictPaths } from './list-wiki-conflict-paths';
import { type ConflictPresence, createSearchPresence } from './search-presence';
import { useWikiConflictSummaries } from './use-wiki-conflict-summaries';

interface PresenceOptions {
  rows: readonly TreeRow[];
  knownRows: readonly EntryRow[];
  dashboards: ReadonlyMap<string, DashboardDescriptor>;
  current?: DashboardDescriptor;
  targets: readonly CompileTargetEntry[];
  rootUri: string;
  identifyUri: IdentifyUri;
  generation: number;
  requestOptions?: RequestOptions;
  enabled: boolean;
}

/** Finds out where wikis have conflicts: by one search for each wiki root and open wiki directory, else by listing. */
export function useWikiConflictPresence(options: PresenceOptions) {
  const { rows, knownRows, dashboards, current, targets, identifyUri, generation, requestOptions, enabled } =
    options;
  const root = identifyUri(options.rootUri);

  const known = useMemo(() => {
    const identitiesOf = (nodes: readonly EntryRow[]) => nodes.map(({ uri }) => identifyUri(uri));
    const tagged = knownRows.filter(
      (row) => row.type === 'directory' && row.tags?.includes(COMPILE_TARGET_TAG),
    );
    const shown = rows.filter((row): row is EntryRow => {
      if (row.kind !== 'entry' || row.type !== 'directory') return false;
      const dashboard = dashboards.get(row.uri);
      return dashboard?.kind === 'wiki' && (dashboard.isRoot || row.expanded === true);
    });
    return {
      wikis: identitiesOf([...shown, ...tagged]),
      // The user may only pass through a container, so searching it would be refused.
      containers: identitiesOf(tagged.filter((row) => row.access === 'container')),
      flagged: new Set(identitiesOf(knownRows.filter((row) => row.tags?.includes(CONFLICT_TAG)))),
    };
  }, [rows, knownRows, dashboards, identifyUri]);

  const candidates = [
    ...known.wikis,
    ...targets.flatMap(({ to }) => clampToRoot(identifyUri(to), root)),
    ...(current?.kind === 'wiki' && current.isRoot ? [identifyUri(current.uri)] : []),
  ];
  const directories = useUriSet(enabled ? candidates.filter((uri) => !known.containers.includes(uri)) : []);
  const { summaries, listingRoots } = useWikiConflictSummaries(directories, generation, requestOptions);

  const [flaggedOnArrival] = useState(() => new WeakMap<WikiConflictSummary, ReadonlySet<string>>());
  const bySearch = useMemo(() => {
    const searched = [...summaries].map(([directory, summary]) => {
      if (!flaggedOnArrival.has(summary)) flaggedOnArrival.set(summary, known.flagged);
      return { directory, summary, flaggedOnArrival: flaggedOnArrival.get(summary)! };
    });
    return createSearchPresence(searched, known.flagged, identifyUri);
  }, [summaries, known.flagged, flaggedOnArrival, identifyUri]);

  const scanRoots = useUriSet(enabled ? conflictScanRoots([...listingRoots, ...known.containers], root) : []);
  const scan = useWikiConflictScan(scanRoots, generation, requestOptions);
  return { bySearch, byScan: scan.presence, scanError: scan.error };
}

function useWikiConflictScan(roots: readonly string[], generation: number, requestOptions?: RequestOptions) {
  const load = useCallback(
    (client: KxClient, options: RequestOptions) => listWikiConflictPaths(client, roots, options),
    [roots],
  );
  const { data, error } = useRequestState(load, { requestOptions, generation, enabled: roots.length > 0 });
  const presence = useCallback<ConflictPresence>(
    (identity) =>
      data?.roots.some((root) => isSameOrDescendant(identity, root)) ? data.paths.has(identity) : undefined,
    [data],
  );
  return { presence, error };
}

/** Returns the distinct URIs sorted, as the same array while they stay the same. */
function useUriSet(uris: readonly string[]): readonly string[] {
  const key = JSON.stringify([...new Set(uris)].sort());
  return useMemo(() => JSON.parse(key), [key]);
}
