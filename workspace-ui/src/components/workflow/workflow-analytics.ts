import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';

export interface WorkflowAnalytics {
  success(): void;
  fail(error: unknown): void;
}

/** Reports the start of a user's action, and returns the functions that report its end. */
export function workflowAnalytics(
  emitter: AnalyticsEmitter | undefined,
  name: string | undefined,
): WorkflowAnalytics | undefined {
  if (!emitter || !name) return undefined;
  const { operation_id, finish } = startOperationTimer();
  // A page only learns that a download has started, never that it has ended.
  const isDownload = name === 'file_preview_download';
  if (!isDownload) emitter.emit(`${name}_submit`, () => ({ operation_id }));
  return {
    success: () => emitter.emit(`${name}_${isDownload ? 'start' : 'success'}`, finish),
    fail: (error) => emitter.emit(`${name}_fail`, () => ({ ...finish(), error_kind: errorCategory(error) })),
  };
}
