import { ErrorBoundary } from '@workspace-ui/components/error-boundary/error-boundary';
import { logError } from '@workspace-ui/components/error-boundary/error-boundary-core';
import { MonitoringFlowProvider } from '@workspace-ui/monitoring/monitoring-context';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { SourceEditorPane } from '../editing/source-editor-pane';
import type { PreviewEditing } from '../editing/use-preview-editing';
import type { FilePreviewTab } from '../model/preview-tab';
import { renderErrorTexts } from '../model/preview-texts';
import { isEmptySource } from '../model/source-kind';
import type { ContentStateHandler, ViewerSettings } from '../model/viewer-settings';
import { LOADING_DELAY_MS, LongWaitContext } from '../states/state-views';
import { useHasLasted } from '../states/use-has-lasted';
import { FileTabContent } from './file-tab-content';
import type { LayerRole, ProbeStatus } from './preview-layers';
import { type ContentReport, usePreparationMonitor } from './use-preparation-monitor';

interface PreviewContentProps {
  tab: FilePreviewTab;
  viewer: ViewerSettings;
  editing: PreviewEditing;
  role: LayerRole;
  onCancelEditing(): void;
}

const PROBE_STATUSES: Partial<Record<ContentReport['state'], ProbeStatus>> = {
  ready: 'ready',
  confirm: 'confirm',
  unsupported: 'failed',
  error: 'failed',
};

/** The content of one layer: the editor or the preview, inside an error boundary and under monitoring. */
export function PreviewContent(props: PreviewContentProps) {
  const { tab, viewer, editing, role, onCancelEditing } = props;
  const { source } = tab;
  const [report, setReport] = useState<ContentReport>({ state: 'idle', retries: 0 });
  const [isViewerLoading, setViewerLoading] = useState(false);
  const onStateChange = useCallback<ContentStateHandler>((state, error, trigger) => {
    setReport(({ retries }) => ({ state, error, retries: trigger === 'retry' ? retries + 1 : retries }));
  }, []);

  const status = isViewerLoading ? 'pending' : (PROBE_STATUSES[report.state] ?? 'pending');
  const announce = useEffectEvent(() => {
    role.onProbeStatus?.(status);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: announced once for each status
  useEffect(() => announce(), [status]);

  // Content that failed before any viewer was loaded has no view modes, and the header must not wait for them.
  const dropViewModes = useEffectEvent(() => viewer.onViewModesChange([]));
  useEffect(() => {
    if (role.reports && report.crashed) dropViewModes();
  }, [role.reports, report.crashed]);

  const isWaiting = Boolean(tab.loading) || (status === 'pending' && !isEmptySource(source));
  const isLongWait = useHasLasted(isWaiting && !editing.showEditor, LOADING_DELAY_MS);
  const operation = usePreparationMonitor({
    tab,
    viewMode: viewer.viewMode,
    available: !tab.loading && !editing.showEditor,
    reports: role.reports,
    loading: isViewerLoading,
    report,
  });

  const { path, fileName, fileType, content, url, file } = source;
  return (
    <MonitoringFlowProvider operation={operation}>
      <LongWaitContext value={isLongWait}>
        <ErrorBoundary
          monitoringRegion={viewer.viewMode === 'source' ? 'source' : 'content'}
          message={renderErrorTexts()[editing.showEditor ? 'editor' : 'preview']}
          fallback={tab.slots?.errorFallback}
          resetKeys={[tab.key, tab.loading, path, fileName, fileType, content, url, file, viewer.viewMode]}
          onError={(error, info) => {
            logError(error, info);
            setViewerLoading(false);
            setReport(({ retries }) => ({ state: 'error', error, retries, crashed: true }));
          }}
          onReset={() => onStateChange('loading', undefined, 'retry')}
        >
          {editing.showEditor ? (
            <SourceEditorPane
              source={source}
              editing={editing}
              onCancel={onCancelEditing}
              onHandleChange={viewer.onHandleChange}
            />
          ) : (
            <FileTabContent
              tab={tab}
              viewer={viewer}
              reports={role.reports}
              ready={status === 'ready'}
              onStateChange={onStateChange}
              onLoadingChange={setViewerLoading}
            />
          )}
        </ErrorBoundary>
      </LongWaitContext>
    </MonitoringFlowProvider>
  );
}
