import type { WorkStateName } from '@agent-ui/file-viewer/file-viewer-props';
import {
  beginMonitoredOperation,
  type MonitoredOperation,
} from '@workspace-ui/monitoring/monitored-operation';
import {
  useMonitoringEnabled,
  useMonitoringFlow,
  useMonitoringFrame,
} from '@workspace-ui/monitoring/monitoring-context';
import { regionBinding } from '@workspace-ui/monitoring/span';
import { traceLink } from '@workspace-ui/monitoring/trace-snapshot';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { PreviewViewMode } from '../model/preview-action';
import type { FilePreviewTab } from '../model/preview-tab';
import { contentKind, isEmptySource } from '../model/source-kind';

/** The last word from a layer's content. */
export interface ContentReport {
  state: WorkStateName;
  error?: unknown;
  retries: number;
  /** The error was thrown while rendering. */
  crashed?: boolean;
}

interface PreparationOptions {
  tab: FilePreviewTab;
  viewMode: PreviewViewMode;
  /** The content has arrived and isn't being edited. */
  available: boolean;
  reports: boolean;
  loading: boolean;
  report: ContentReport;
}

/** Times the way from a file's content to its display, and ends the file browser's load operation with it. */
export function usePreparationMonitor(options: PreparationOptions): MonitoredOperation | undefined {
  const { tab, viewMode, available, reports, loading, report } = options;
  const { source } = tab;
  const { path, fileName, fileType, content, url, file, identity } = source;
  // The rest of a long text arrives in a preview that is ready already.
  const reading = identity ?? content;
  const enabled = useMonitoringEnabled();
  const frame = useMonitoringFrame();
  const flow = useMonitoringFlow();
  const [operation, setOperation] = useState<MonitoredOperation>();
  const last = useRef<{ retries: number; operation?: MonitoredOperation }>({ retries: 0 });

  const begin = useEffectEvent(() => {
    if (!frame) return undefined;
    const isRetry = last.current.retries !== report.retries;
    const failed = last.current.operation?.span;
    const retryOf =
      isRetry && failed?.available ? traceLink(failed.snapshot(), failed.node.spanId, 'retry-of') : undefined;
    const binding = regionBinding(frame, viewMode === 'source' ? 'source' : 'content', {
      parent: flow?.operation?.span ?? frame.parent,
      related: flow?.spans ?? frame.related,
    });
    const started = beginMonitoredOperation(binding, 'file_preview_content_prepare', undefined, {
      trigger: isRetry ? 'retry' : undefined,
      retryOf,
    });
    if (isRetry && !retryOf) started?.span.gap('started-before-enabled');
    last.current = { retries: report.retries, operation: started };
    return started;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each source, view mode and retry is timed anew
  useEffect(() => {
    if (!enabled || !available) return;
    const started = begin();
    setOperation(started);
    return () => started?.cancel();
  }, [enabled, available, tab.key, viewMode, path, fileName, fileType, reading, url, file, report.retries]);

  useEffect(() => {
    if (!reports || operation?.span.node.status !== 'running') return;
    const browserLoad = flow?.operation?.target === 'file_browser_preview_load' ? flow.operation : undefined;
    const empty = isEmptySource(source);
    if (report.state === 'error') {
      const error = report.error ?? new Error('Preview preparation failed');
      operation.fail(error, 'renderer');
      browserLoad?.fail(error, 'renderer');
    } else if (!loading && (empty || report.state === 'ready')) {
      operation.ready({ empty, viewMode });
      browserLoad?.ready({ contentKind: contentKind(source), empty });
    }
  });

  return operation;
}
