/*
 * Turns requests from the tree, the host and the preview into one set of browser actions.
 * Selecting a row or opening a dashboard runs in two halves: the navigation first settles the
 * question about leaving, and the second half looks at the state afresh before it changes
 * anything. Opening a resource asks no such question, so a caller that must protect a draft asks
 * beforehand; it checks instead that the URI lies inside the root.
 */
import { useShallowStable } from '@ui-base/state/use-shallow-stable';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import {
  type EntryRow,
  isEntryRow,
  isSelectableRow,
  type StateRow,
} from '@workspace-ui/components/directory-tree/tree-row';
import type { useBrowserDashboards } from '../dashboards/use-browser-dashboards';
import { dashboardKeyOf } from '../model/dashboard-descriptor';
import type { FileBrowserActions, OpenResourceOptions } from './file-browser-state';
import type { NavigationCoordinator, TreeNavigationOptions } from './use-tree-navigation';

export interface BrowserActionOptions extends Omit<TreeNavigationOptions, 'rootUri'> {
  navigation: NavigationCoordinator;
  dashboards: ReturnType<typeof useBrowserDashboards>;
  refresh: FileBrowserActions['refresh'];
  onSelect?(row: EntryRow): void;
}

export function useBrowserActions(options: BrowserActionOptions): FileBrowserActions {
  const { tree, currentUri, navigation, previewNavigation, dashboards, confirmLeave, changeUri, onSelect } =
    options;
  // Compares identities, not spellings. A current URI that the tree lists is first replaced by the
  // spelling of its entry; without a current URI nothing is current.
  const isCurrent = (uri: string) =>
    currentUri !== null &&
    tree.identifyUri(uri) === tree.identifyUri(tree.listedEntryOf(currentUri)?.uri ?? currentUri);

  // The tree may have changed while the user was asked about a draft, so the row is looked up again.
  const finishSelection = useStableCallback(({ id, uri }: EntryRow) => {
    const row = tree.rows.find((candidate) => candidate.id === id);
    // A row that is gone, or whose id now stands for another URI, ends the selection before any
    // state has changed.
    if (!row || !isEntryRow(row) || row.uri !== uri || !isSelectableRow(row)) return;
    dashboards.close();
    previewNavigation.setAnchor(uri);
    // Another spelling of the current URI would mount the pane anew, and lose its draft.
    changeUri(isCurrent(uri) ? currentUri! : uri);
    onSelect?.(row);
    if (row.type === 'directory') void tree.open(uri);
  });

  const select = useStableCallback((row: EntryRow) => {
    if (!isSelectableRow(row)) return;
    // While the dashboard of the current node is open, selecting its row only tells the host.
    // Going through finishSelection would close the dashboard.
    if (isCurrent(row.uri) && dashboards.isOpen) onSelect?.(row);
    else navigation.navigateIf(isCurrent(row.uri) || confirmLeave(), () => finishSelection(row));
  });

  const openResource = useStableCallback(
    async (requested: string, { anchor, view, reveal = true }: OpenResourceOptions = {}) => {
      const uri = previewNavigation.requestUri(requested);
      tree.cancelReveal();
      const signal = navigation.begin();
      // The root check may wait for a request. A navigation that began in the meantime has aborted
      // the signal, and this one must then not overwrite its anchor or URI.
      if (!(await navigation.isInsideRoot(uri, signal)) || signal.aborted) return false;
      previewNavigation.setAnchor(uri, anchor);
      dashboards.selectDashboard(view === 'dashboard' ? uri : undefined);
      // Only a dashboard of the URI that is already current skips the change, since nothing but
      // the tab differs then.
      if (view !== 'dashboard' || uri !== currentUri) changeUri(uri);
      return !reveal || tree.reveal(uri);
    },
  );

  const finishDashboard = useStableCallback((uri: string) => {
    // The dashboard may have disappeared while the user was being asked, so it is looked up again
    // before it opens.
    if (dashboards.dashboards.has(uri) || dashboards.current?.uri === uri) dashboards.open(uri);
  });
  const openDashboard = useStableCallback((uri: string) => {
    const isShown = uri === currentUri && dashboards.isOpen;
    navigation.navigateIf(isShown || confirmLeave(), () => finishDashboard(uri));
  });

  return useShallowStable({
    select,
    openResource,
    openDashboard,
    openUri: navigation.openUri,
    cancelReveal: navigation.cancelReveal,
    reveal: tree.reveal,
    toggleExpand: tree.toggleExpand,
    refresh: options.refresh,
    loadMore: useStableCallback(async ({ parentId }: StateRow) => {
      if (parentId) await tree.loadMore(parentId);
    }),
    retry: useStableCallback(({ parentId }: StateRow) => (parentId ? tree.retry(parentId) : tree.refresh())),
    setPreviewKey: useStableCallback((key: string) =>
      dashboards.selectDashboard(currentUri && key === dashboardKeyOf(currentUri) ? currentUri : undefined),
    ),
  });
}
