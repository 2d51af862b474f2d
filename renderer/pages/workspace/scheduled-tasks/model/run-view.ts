import type { CompileRunRecord } from '@workspace-ui/server/compile-records';

type CompileRunKind = 'scheduled' | 'rollback' | 'manual' | 'initialization' | 'unknown';

type CompileRunViewStatus =
  | 'pending'
  | 'queued'
  | 'committing'
  | 'running'
  | 'completed'
  | 'failed'
  | 'cancelling'
  | 'terminated'
  | 'unknown';

export interface CompileRunView {
  kind: CompileRunKind;
  status: CompileRunViewStatus;
  /** The server's own word for an unknown kind. */
  kindLabel?: string;
  /** The server's own word for an unknown status. */
  statusLabel?: string;
}

export interface CompileHistoryRow extends CompileRunView {
  /** The run's task id. */
  id: string;
  /** In milliseconds. */
  startedAt?: number;
  finishedAt?: number;
}

const HISTORY_WINDOW_SECONDS = 7 * 24 * 60 * 60;

const KIND_BY_TRIGGER = new Map<string, CompileRunKind>([
  ['scheduled', 'scheduled'],
  ['restore', 'rollback'],
  ['manual', 'manual'],
  ['initial', 'initialization'],
]);

const VIEW_STATUS = new Map<string, CompileRunViewStatus>([
  ['pending', 'pending'],
  ['queued', 'queued'],
  ['committing', 'committing'],
  ['running', 'running'],
  ['completed', 'completed'],
  ['failed', 'failed'],
  ['cancelling', 'cancelling'],
  ['cancelled', 'terminated'],
]);

export function runView(run: Pick<CompileRunRecord, 'status' | 'meta'>): CompileRunView {
  const trigger = run.meta?.trigger ?? '';
  const kind = KIND_BY_TRIGGER.get(trigger);
  const status = VIEW_STATUS.get(run.status);
  return {
    kind: kind ?? 'unknown',
    status: status ?? 'unknown',
    kindLabel: kind ? undefined : trigger || undefined,
    statusLabel: status ? undefined : run.status || undefined,
  };
}

/** Whether the execution history shows the run. It covers the last seven days. */
export const isRecentRun = (run: CompileRunRecord): boolean =>
  (run.startedAtSeconds ?? run.createdAtSeconds) >= Date.now() / 1000 - HISTORY_WINDOW_SECONDS;

export const toHistoryRow = (run: CompileRunRecord): CompileHistoryRow => ({
  id: run.taskId,
  ...runView(run),
  startedAt: secondsToMillis(run.startedAtSeconds),
  finishedAt: secondsToMillis(run.finishedAtSeconds),
});

export const secondsToMillis = (seconds: number | null | undefined): number | undefined =>
  seconds == null ? undefined : seconds * 1000;

/** Returns a new `Idempotency-Key` for a run that the user starts. */
export const manualRunId = (): string =>
  `compile-manual:${Date.now()}:${Math.random().toString(36).slice(2, 10)}`;
