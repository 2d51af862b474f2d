import './preview-pane.css';
import { parentHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import { directoryCacheKey } from '@workspace-ui/components/directory-tree/listing/directory-cache-key';
import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { PreviewBreadcrumbCacheContext } from '@workspace-ui/components/file-preview/model/preview-host-context';
import { useClient } from '@workspace-ui/context/use-client';
import { MonitoringFlowProvider } from '@workspace-ui/monitoring/monitoring-context';
import { useEffect, useMemo, useRef } from 'react';
import { fileBrowserRenderErrorTexts } from '../texts/browser-texts';
import { PreviewPane, type PreviewPaneProps } from './preview-pane';
import { useWikiRepair } from './use-wiki-repair';
import { WikiSaveNotices } from './wiki-save-notices';

/** Holds what must outlast the pane, which is mounted anew for each node. */
export function PreviewPaneFrame(
  props: Omit<PreviewPaneProps, 'paneRef' | 'repairFile' | 'takeDirectoryRepair'>,
) {
  const { browser, rootUri, readOnly, requestOptions, previewActions } = props;
  const { currentUri, preview } = browser;
  const scope = directoryCacheKey(useClient('local'), requestOptions, rootUri);
  const parent = currentUri && parentHalvetUri(currentUri);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only the files of one directory share a layout
  const breadcrumbCache = useMemo(() => ({}), [scope, parent]);
  const repair = useWikiRepair(browser, scope, !readOnly && previewActions?.edit !== false);
  const paneRef = useFocusAfterNavigation(currentUri);

  return (
    <PreviewBreadcrumbCacheContext value={breadcrumbCache}>
      <MonitoringFlowProvider operation={preview.monitoring}>
        <ErrorBoundary
          monitoringRegion="preview"
          message={fileBrowserRenderErrorTexts().preview}
          resetKeys={[currentUri]}
        >
          <PreviewPane
            key={scope + currentUri}
            {...props}
            paneRef={paneRef}
            repairFile={repair.repairFile}
            takeDirectoryRepair={repair.takeRepair}
          />
        </ErrorBoundary>
      </MonitoringFlowProvider>
      <WikiSaveNotices feedback={preview.wikiSaveFeedback} />
      {repair.notices}
    </PreviewBreadcrumbCacheContext>
  );
}

/** A link or a deletion removes the pane that had the focus. The next node's pane takes it over. */
function useFocusAfterNavigation(currentUri: string | null) {
  const paneRef = useRef<HTMLDivElement>(null);
  const shownUri = useRef(currentUri);
  useEffect(() => {
    const isFocusLost = shownUri.current !== currentUri && document.activeElement === document.body;
    shownUri.current = currentUri;
    if (isFocusLost) paneRef.current?.focus({ preventScroll: true });
  }, [currentUri]);
  return paneRef;
}
