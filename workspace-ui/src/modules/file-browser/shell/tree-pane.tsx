/*
 * Assembles the tree column and hands the browser's state to the toolbar and the tree. Both
 * refresh controls, the toolbar's button and the retry button of the dashboard error, share one
 * function. A monitoring provider with the tree's operations surrounds the column. Inside it, an
 * error boundary covers action bar, toolbar and tree, while the footer sits outside that boundary
 * and stays when one of them fails to render.
 */
import './tree-pane.css';
import { Button } from '@ui-base/controls/primitives/button';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import type { FileTreeProps } from '@workspace-ui/components/file-tree/file-tree-props';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { MonitoringFlowProvider } from '@workspace-ui/monitoring/monitoring-context';
import { type ReactNode, type Ref, useMemo } from 'react';
import type { FileBrowserState } from '../state/file-browser-state';
import type { BrowserTexts, FileBrowserLabels } from '../texts/browser-labels';
import { fileBrowserRenderErrorTexts } from '../texts/browser-texts';
import { fileBrowserDashboardTexts } from '../texts/dashboard-texts';
import { BrowserFileTree } from './browser-file-tree';
import { FileBrowserToolbar } from './file-browser-toolbar';

export interface TreePaneProps extends Pick<FileTreeProps, 'getRowAttributes'> {
  browser: FileBrowserState;
  rootUri: string;
  text: BrowserTexts;
  /**
   * Overrides for the built-in dashboard texts. Left out, the defaults apply.
   */
  dashboardLabels?: FileBrowserLabels['dashboard'];
  actionBar: ReactNode;
  /**
   * Without a footer its wrapper isn't rendered either, so no empty box is left.
   */
  footer?: ReactNode;
  advancedOpen: boolean;
  treeRef: FileTreeProps['ref'];
  /**
   * Attached to the element around the dashboard error and the tree. The action bar, the toolbar
   * and the footer lie outside it.
   */
  scrollRef: Ref<HTMLDivElement>;
  onSearch(): void;
  onAdvanced(): void;
}

/** The left column: action bar, toolbar, tree and the host's footer. */
export function TreePane({
  browser,
  rootUri,
  text,
  dashboardLabels,
  actionBar,
  footer,
  advancedOpen,
  treeRef,
  scrollRef,
  getRowAttributes,
  onSearch,
  onAdvanced,
}: TreePaneProps) {
  const defaults = fileBrowserDashboardTexts();
  // The merged texts reach the row callbacks in BrowserFileTree, so a new object here gives the
  // tree a new trailing renderer. The memo holds for as long as both the defaults and the host's
  // overrides keep their identity.
  const dashboardTexts = useMemo(
    () => mergeLocaleCopy(defaults, dashboardLabels),
    [defaults, dashboardLabels],
  );
  // Called without a URI, which reloads the whole tree and the preview rather than one directory.
  // The wrapper also keeps the click event from being passed on as that URI. The promise isn't
  // awaited, since progress shows through browser.refreshing.
  const refresh = () => void browser.actions.refresh();
  // A render error is cleared when rootUri changes, as it is the boundary's only reset key. A
  // dashboard error is no render error: it shows as a hint above the tree, which stays usable.
  return (
    <MonitoringFlowProvider operation={browser.treeMonitoring}>
      <ErrorBoundary
        monitoringRegion="directory"
        message={fileBrowserRenderErrorTexts().tree}
        resetKeys={[rootUri]}
      >
        {actionBar}
        <FileBrowserToolbar
          text={text}
          advancedOpen={advancedOpen}
          canRefresh={browser.isReady}
          refreshing={browser.refreshing}
          onSearch={onSearch}
          onAdvanced={onAdvanced}
          onRefresh={refresh}
        />
        <div ref={scrollRef} className="kx-file-browser__tree-scroll">
          {browser.dashboardError && (
            <div className="kx-file-browser__hint kx-file-browser__hint--error">
              <ErrorContent
                size="inline-card"
                title={dashboardTexts.failed}
                details={browser.dashboardError.message}
                actions={
                  <Button size="small" onClick={refresh}>
                    {text.retry}
                  </Button>
                }
              />
            </div>
          )}
          <BrowserFileTree
            ref={treeRef}
            browser={browser}
            rootUri={rootUri}
            labels={text.tree}
            dashboardLabels={dashboardTexts}
            getRowAttributes={getRowAttributes}
          />
        </div>
      </ErrorBoundary>
      {footer && <div className="kx-file-browser__tree-footer">{footer}</div>}
    </MonitoringFlowProvider>
  );
}
