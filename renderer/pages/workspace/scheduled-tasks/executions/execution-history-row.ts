import type { CompileActionControl, TaskConfirmation } from '../widgets/task-confirmation';

export interface ExecutionHistoryRow {
  /** The run's task id. */
  id: string;
  kind: string;
  /** Shown instead of the label of `kind`. */
  kindLabel?: string;
  status: string;
  /** Shown instead of the label of `status`. */
  statusLabel?: string;
  startedAt?: number;
  finishedAt?: number;
  /** The text of the link to the run's details. False hides the link. */
  detailLabel?: string | false;
  terminate?: CompileActionControl;
  retry?: CompileActionControl;
}

export interface HistoryPresentation {
  columnWidths?: readonly [start: number, trigger: number, status: number, end: number, actions: number];
  progressTitle?: string;
  /** False hides the note about how far the history reaches. */
  retentionNote?: boolean;
  hideSinglePage?: boolean;
  detailsAfterActions?: boolean;
  retryConfirmation?: Partial<
    Pick<TaskConfirmation, 'title' | 'description' | 'okText' | 'isDanger' | 'focusCancel'>
  >;
}

/** Returns the action that a row offers, with the key of its confirmation. */
export function rowAction({ id, terminate, retry }: ExecutionHistoryRow) {
  if (terminate) return { key: `terminate:${id}`, action: terminate };
  return retry && { key: `retry:${id}`, action: retry };
}
