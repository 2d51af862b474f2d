/*
 * Builds the browser's state in the order in which its parts depend on each other: the tree first,
 * then the access to the current node, the navigation, the dashboards, the preview and finally the
 * actions. The current URI comes from the caller and is changed only through `changeUri`, so a
 * navigation ends in a new render with a new URI. A generation number links the parts: raising it
 * tells the access check, the dashboards and the preview that what they loaded is out of date.
 */
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { isEntryRow } from '@workspace-ui/components/directory-tree/tree-row';
import { type BrowserTree, useBrowserTree } from '@workspace-ui/components/directory-tree/use-browser-tree';
import { useClient } from '@workspace-ui/context/use-client';
import { useMemo, useState } from 'react';
import { usePreviewContent } from '../content/use-preview-content';
import { usePreviewNavigation } from '../content/use-preview-navigation';
import { useBrowserDashboards } from '../dashboards/use-browser-dashboards';
import { usePreviewAccess } from '../dashboards/use-preview-access';
import { dashboardKeyOf } from '../model/dashboard-descriptor';
import type { BrowserTexts } from '../texts/browser-labels';
import type { FileBrowserProps } from './file-browser-props';
import type { FileBrowserState, LeaveAnswer } from './file-browser-state';
import { useBrowserActions } from './use-browser-actions';
import { useNodeChanges } from './use-node-changes';
import { useTreeNavigation } from './use-tree-navigation';
import { useWikiSaveIndexing } from './use-wiki-save-indexing';

/**
 * The caller owns the current URI and the question about leaving; this hook only reads the one and
 * passes on the other.
 */
export interface FileBrowserStateOptions {
  rootUri: string;
  currentUri: string | null;
  text: BrowserTexts;
  /** Must keep its identity. */
  requestOptions: RequestOptions;
  confirmLeave(): LeaveAnswer;
  changeUri(uri: string): void;
}

/** Ties the tree, the preview and the dashboards together around the current URI. */
export function useFileBrowserState(
  host: FileBrowserProps,
  options: FileBrowserStateOptions,
): FileBrowserState {
  const { rootUri, currentUri, text, requestOptions, confirmLeave, changeUri } = options;
  const { readOnly, dashboardKinds } = host;
  const client = useClient('local');
  const tree = useBrowserTree({
    client,
    rootUri,
    requestOptions,
    hideDeniedEntries: host.hideDeniedEntries,
    defaultExpandedUri: host.defaultExpandedUri,
    defaultExpandedUris: host.defaultExpandedUris,
    defaultExpansionSnapshot: host.defaultExpansionSnapshot,
    onExpandedUrisChange: host.onExpandedUrisChange,
    onExpansionSnapshotChange: host.onExpansionSnapshotChange,
  });
  // Must come before the access check, the dashboards and the preview, which all take the
  // generation from here.
  const { refresh, refreshing, refreshGeneration } = useRefresh(tree);
  // `blocked` is undefined for a node that may be shown. Otherwise it tells the reason, which
  // later selects the error text and keeps the URI from the dashboards.
  const { blocked, permissions, ...access } = usePreviewAccess(currentUri, tree, {
    dashboardKinds,
    refreshGeneration,
    requestOptions,
    readOnly,
    refresh,
    acl: host.acl,
    aclLabels: host.labels?.acl,
  });
  const previewNavigation = usePreviewNavigation(currentUri);
  // The same values go to the navigation and to the actions, so both work on one tree, one anchor
  // and one leave question.
  const navigationOptions = { tree, rootUri, currentUri, previewNavigation, confirmLeave, changeUri };
  const navigation = useTreeNavigation(navigationOptions);

  // A blocked node is passed as undefined, as if nothing were selected. A guarded wiki can be
  // viewed only when the browser isn't read-only and the right to write is confirmed; a wiki
  // without a guard needs neither.
  const dashboards = useBrowserDashboards({
    rows: tree.rows,
    rootUri,
    currentUri: blocked ? undefined : (currentUri ?? undefined),
    identifyUri: tree.identifyUri,
    listedWritableUris: tree.listedWritableUris,
    dashboardHint: access.dashboardHint,
    wikiDashboardRequiresWrite: access.wikiDashboardRequiresWrite,
    canViewWiki: !access.guardedWikiUri || (!readOnly && permissions.hasConfirmedWrite),
    refreshGeneration,
    requestOptions,
    dashboardKinds,
    experienceDataSource: host.experienceDataSource,
    experienceDashboardSlots: host.experienceDashboardSlots,
    renderDashboard: host.renderDashboard,
    labels: host.labels?.dashboard,
    onOpenUri: navigation.openUri,
  });
  // Once a saved wiki is indexed, the whole tree is refreshed. The conflicts are refreshed after
  // that even if the tree's refresh fails.
  const trackIndexing = useWikiSaveIndexing(rootUri, requestOptions, () => {
    void refresh().finally(dashboards.refreshConflicts);
  });
  const listed = tree.listedEntryOf(currentUri);
  // Catches changes that a new listing reveals for the current node, such as a later modification
  // time after only its directory was refreshed.
  const nodeChanges = useNodeChanges({ client, uri: currentUri, listed, requestOptions });
  // The preview's generation adds two counters that only grow, so a step of either one changes the
  // sum: 2 refreshes and 1 node change give 3.
  const preview = usePreviewContent({
    client,
    uri: currentUri,
    blocked: blocked !== undefined,
    type: access.resourceType,
    listed,
    generation: refreshGeneration + nodeChanges,
    requestOptions,
    labels: text.summary,
    activeLevelKey: previewNavigation.levelKey,
    readDashboardHint: dashboards.previewOptions.readDashboardHint,
    openParent: navigation.openParent,
    onActiveLevelChange: previewNavigation.changeLevel,
    onWikiIndexingTask: trackIndexing,
  });
  const actions = useBrowserActions({
    ...navigationOptions,
    navigation,
    dashboards,
    refresh,
    onSelect: host.onSelect,
  });

  // Any reason other than 'denied' gets the text for a directory that can only be expanded. The
  // text stays undefined for a node that isn't blocked.
  const blockedText = blocked && (blocked === 'denied' ? text.accessDenied : text.traverseOnly);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each blocked URI is an error of its own
  const blockedError = useMemo(
    () => (blockedText ? new Error(blockedText) : undefined),
    [blockedText, currentUri],
  );
  // A dashboard's tab alone would hide why the node itself failed to load.
  const dashboardTab = preview.tab || dashboards.isOpen ? dashboards.tab : undefined;

  // An open dashboard turns the preview key into the dashboard's key; otherwise the key is the
  // current URI itself. The error of a blocked node takes precedence over one from loading its
  // content.
  return {
    currentUri,
    rows: tree.rows,
    selectedId: useSelectedId(tree, currentUri),
    isReady: tree.isReady,
    refreshing,
    treeError: tree.error,
    treeMonitoring: tree.monitoring,
    permissions,
    dashboards: dashboards.dashboards,
    dashboardError: dashboards.error,
    previewDashboard: dashboards.current,
    preview,
    previewTabs: [preview.tab, dashboardTab].filter((tab) => tab !== undefined),
    previewKey: currentUri && dashboards.isOpen ? dashboardKeyOf(currentUri) : currentUri,
    previewAnchor: previewNavigation.anchor,
    previewError: blockedError ?? preview.error,
    isBlocked: blocked !== undefined,
    actions,
    identifyUri: tree.identifyUri,
    confirmNavigation: navigation.confirmNavigation,
    consumeAnchor: previewNavigation.consumeAnchor,
    refreshWikiConflicts: dashboards.refreshConflicts,
  };
}

/** A refresh of the whole tree raises the generation, which reloads the preview and the dashboards too. */
function useRefresh(tree: BrowserTree) {
  // Two counters instead of a flag keep overlapping refreshes right. With 2 started and 1 ended
  // the tree still counts as refreshing, and only the second end makes `ended < started` false.
  const [started, setStarted] = useState(0);
  const [ended, setEnded] = useState(0);
  const refresh = useStableCallback(async (uri?: string) => {
    // Refreshing a single URI leaves both counters alone, so it neither shows as refreshing nor
    // reloads the preview through the generation.
    if (uri) return tree.refresh(uri);
    setStarted((count) => count + 1);
    // A failed refresh counts as ended too, or `refreshing` would stay true for good. The error
    // still reaches the caller.
    await tree.refresh().finally(() => setEnded((count) => count + 1));
  });
  return { refresh, refreshing: ended < started, refreshGeneration: started };
}

function useSelectedId(tree: BrowserTree, currentUri: string | null): string | null {
  const { rows, identifyUri, listedEntryOf } = tree;
  // Prefers the spelling of the listed entry, which lets the quick comparison below succeed even
  // if the host spells the URI in another way.
  const uri = currentUri && (listedEntryOf(currentUri)?.uri ?? currentUri);
  const row = useMemo(() => {
    if (!uri) return undefined;
    const entries = rows.filter(isEntryRow);
    // Nearly always the spelling is the same, and comparing identities takes much longer.
    return (
      entries.find((entry) => entry.uri === uri) ??
      entries.find((entry) => identifyUri(entry.uri) === identifyUri(uri))
    );
  }, [rows, identifyUri, uri]);
  // Without a matching row, for example before its directory is loaded, the current URI itself
  // serves as the id.
  return row?.id ?? currentUri;
}
