/*
 * Tells the host about open directories in two forms, a full snapshot and a plain list of URIs. An
 * effect runs on changes of session, state or layout, but reports only once the root listing and
 * the restore allow it. The URIs are gathered from the visible rows, the unresolved saved URIs
 * and, during reconciling, the expansion itself. The serialized form of the last report is kept
 * for the session, so unchanged content is not sent twice.
 */
import { useEffect, useEffectEvent, useRef } from 'react';
import type { DirectoryListing } from '../listing/directory-listing';
import type { TreeLayout } from '../tree-layout';
import { isEntryRow } from '../tree-row';
import type { TreeSession, TreeSessionState } from '../tree-session';
import type { ExpansionSnapshot } from './expansion';

export interface ExpansionListeners {
  onExpandedUrisChange?(uris: readonly string[]): void;
  onExpansionSnapshotChange?(snapshot: ExpansionSnapshot): void;
}

interface SentReports {
  session: TreeSession;
  snapshot?: string;
  list?: string;
}

/** Reports to the host which directories are open. A half-restored state is never reported: it would be saved. */
export function useExpansionReporting(
  session: TreeSession | undefined,
  state: TreeSessionState,
  layout: TreeLayout,
  root: DirectoryListing | undefined,
  { onExpandedUrisChange, onExpansionSnapshotChange }: ExpansionListeners,
): void {
  const sent = useRef<SentReports>(undefined);
  const isDue = Boolean(onExpandedUrisChange ?? onExpansionSnapshotChange) && isReadyToReport(state, root);

  const report = useEffectEvent((session: TreeSession, state: TreeSessionState, layout: TreeLayout) => {
    // Another session starts with nothing sent, so its first report goes out even if it equals the
    // last one of the session before.
    if (sent.current?.session !== session) sent.current = { session };
    const last = sent.current;
    const { expansion } = state;
    const expandedUris = listExpandedUris(session.rootUri, state, layout);
    const { collapsed: collapsedUris, pendingEdits } = expansion.fields;
    const snapshot = { expandedUris, collapsedUris, pendingEdits };
    if (last.snapshot !== JSON.stringify(snapshot)) {
      // Stored before the listener runs, so a render that the listener causes finds this content
      // already sent.
      last.snapshot = JSON.stringify(snapshot);
      onExpansionSnapshotChange?.(snapshot);
    }
    // The plain list can't say what was closed, so it must not name anything that may have been.
    const isAmbiguous = layout.reconciling || expandedUris.some((uri) => expansion.mayBeBelowCollapsed(uri));
    if (!isAmbiguous && last.list !== JSON.stringify(expandedUris)) {
      last.list = JSON.stringify(expandedUris);
      onExpandedUrisChange?.(expandedUris);
    }
  });

  useEffect(() => {
    if (session && isDue) report(session, state, layout);
  }, [session, state, layout, isDue]);
}

function isReadyToReport({ expansion, initializing, unresolved }: TreeSessionState, root?: DirectoryListing) {
  // A root that is retried after a failure has neither entries nor an error.
  if (!root?.ready || (root.loading && root.entries.length === 0)) return false;
  // A user's edit is reported even while the restore is unfinished. Nothing is lost by that, since
  // `listExpandedUris` adds the unresolved URIs. After a root error, entries must be present.
  if (expansion.fields.edited) return !root.error || root.entries.length > 0;
  // Without an edit, the report waits until no saved URI is unresolved.
  return !initializing && !root.error && unresolved.size === 0;
}

function listExpandedUris(rootUri: string, { expansion, unresolved }: TreeSessionState, layout: TreeLayout) {
  const open = layout.rows.filter(isEntryRow).flatMap((row) => (row.expanded ? [row.uri] : []));
  const postponed = [rootUri, ...open]
    .flatMap((parent) => unresolved.get(parent) ?? [])
    .filter((uri) => !expansion.isBelowCollapsed(uri));
  // While reconciling, an open directory may have no row yet, so the whole `expanded` list is
  // added.
  const unsettled = layout.reconciling ? expansion.fields.expanded : [];
  // The root goes in first, so that its other spellings are skipped below and `slice(1)` removes
  // exactly the root. For other nodes the first spelling wins, and rows come before saved URIs:
  // rows [a] and postponed [a, b] give [a, b].
  const nodes = new Map([[expansion.identify(rootUri), rootUri]]);
  for (const uri of [...open, ...postponed, ...unsettled]) {
    if (!nodes.has(expansion.identify(uri))) nodes.set(expansion.identify(uri), uri);
  }
  return [...nodes.values()].slice(1);
}
