/*
 * Turns the browser's state into the props of the shared FileTree. Rows come from the browser's
 * listing, with their names taken from the stored URI, or become a single error row when there is
 * no listing to show. Dashboards are looked up by row URI to choose the directory icon and the
 * button at the row's end. Much of the code keeps rows, map and callbacks identical between
 * renders, so that a selection change stays cheap.
 */
import { uriBaseName } from '@shared/slash-paths';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import { isShallowEqual, useShallowStable } from '@ui-base/state/use-shallow-stable';
import type { EntryRow, TreeRow } from '@workspace-ui/components/directory-tree/tree-row';
import { attachOperations } from '@workspace-ui/components/directory-tree/use-directory-listing-tree';
import { FileTree } from '@workspace-ui/components/file-tree/file-tree';
import { FileTreeFileIcon } from '@workspace-ui/components/file-tree/file-tree-file-icon';
import type { FileTreeProps } from '@workspace-ui/components/file-tree/file-tree-props';
import { WikiBookIcon } from '@workspace-ui/icons/interface-icons';
import { useCallback, useMemo } from 'react';
import type { FileBrowserState } from '../state/file-browser-state';
import type { DashboardTexts } from '../texts/dashboard-texts';
import { DashboardEntryButton } from './dashboard-entry-button';

export interface BrowserFileTreeProps extends Pick<FileTreeProps, 'ref' | 'labels' | 'getRowAttributes'> {
  browser: FileBrowserState;
  rootUri: string;
  dashboardLabels: DashboardTexts;
}

/**
 * Defined at module level, so the tree gets the same function on each render.
 */
const renderRowIcon = (row: EntryRow) => <FileTreeFileIcon name={uriDisplayName(row.uri)} />;

/** The tree with the browser's icons and dashboard buttons. */
export function BrowserFileTree({
  ref,
  browser,
  rootUri,
  labels,
  dashboardLabels,
  getRowAttributes,
}: BrowserFileTreeProps) {
  const { actions, treeMonitoring, treeError, isReady } = browser;
  // Without a request scope there is no listing, and so no error row of its own.
  const scopeError = isReady ? null : treeError;
  // A scope error replaces the listing with one row at depth 0, whatever browser.rows holds. The
  // array is rebuilt only when the listing or that error changes.
  const rows = useMemo(
    (): TreeRow[] =>
      scopeError
        ? [{ kind: 'error', id: 'scope', depth: 0, message: scopeError.message }]
        : browser.rows.map(withStoredName),
    [browser.rows, scopeError],
  );
  // The result is dropped: the call is made for its effect. It runs during render, so it is done
  // before FileTree renders with these rows, and it is skipped while neither input has changed.
  useMemo(() => attachOperations(rows, treeMonitoring), [rows, treeMonitoring]);

  // A new map for each selection would render every row again.
  const dashboards = useShallowStable(browser.dashboards, isSameDashboards);
  // Only a wiki dashboard marked as root gives the book icon. A wiki deeper down, an experience
  // dashboard or no dashboard gives undefined.
  const renderDirectoryIcon = useCallback(
    (row: EntryRow) => {
      const dashboard = dashboards.get(row.uri);
      return dashboard?.kind === 'wiki' && dashboard.isRoot ? (
        <WikiBookIcon width={14} height={14} />
      ) : undefined;
    },
    [dashboards],
  );
  // A row without a dashboard yields undefined and so gets no button. The callback changes with
  // dashboardLabels, so a caller that passes a new labels object on each render undoes the work of
  // keeping the map stable.
  const renderRowTrailing = useCallback(
    ({ uri }: EntryRow, isTabStop: boolean) => {
      const dashboard = dashboards.get(uri);
      return (
        dashboard && (
          <DashboardEntryButton
            dashboard={dashboard}
            labels={dashboardLabels}
            isTabStop={isTabStop}
            onOpen={() => actions.openDashboard(uri)}
          />
        )
      );
    },
    [dashboards, dashboardLabels, actions],
  );

  return (
    <FileTree
      ref={ref}
      aria-label={rootUri}
      rows={rows}
      rootOrder={rootUri === ROOT_URI ? 'context' : 'input'}
      rowTrailingPosition="viewport-end-scroll"
      selectedId={browser.selectedId}
      isReady={isReady || scopeError !== null}
      expandOnUnselectableClick
      search={false}
      refresh={false}
      labels={labels}
      operations={{
        select: actions.select,
        toggleExpand: actions.toggleExpand,
        loadMore: actions.loadMore,
        retry: actions.retry,
      }}
      getRowAttributes={getRowAttributes}
      renderRowIcon={renderRowIcon}
      renderDirectoryIcon={renderDirectoryIcon}
      renderRowTrailing={renderRowTrailing}
    />
  );
}

/** The server lists names as they are stored: a file may really be called `a%20b`. */
function withStoredName(row: TreeRow): TreeRow {
  // Only entry rows with a percent sign are copied, which leaves the browser's own row untouched.
  // Other rows are returned as the same object.
  return row.kind === 'entry' && row.uri.includes('%') ? { ...row, name: uriBaseName(row.uri) } : row;
}

/**
 * Equal sizes matter: without that check, a map of one entry would equal a map of two that
 * contains it. The has() test comes before get(), which makes the non-null assertion hold. Order
 * plays no part, and two empty maps are the same.
 */
function isSameDashboards(a: FileBrowserState['dashboards'], b: FileBrowserState['dashboards']): boolean {
  return (
    a.size === b.size &&
    [...a].every(([uri, dashboard]) => b.has(uri) && isShallowEqual(dashboard, b.get(uri)!))
  );
}
