import type {
  CompileRunMeta,
  CompileRunOutput,
  CompileRunRecord,
  CompileSchedule,
} from '@workspace-ui/server/compile-records';
import { type CompileRunView, runView, secondsToMillis } from '../model/run-view';

/** A run as its details dialog shows it. Times are in epoch milliseconds. */
export interface CompileRunDetails extends CompileRunView {
  id: string;
  taskId?: string;
  sources: string[];
  toUri: string;
  skillUri?: string;
  instruction?: string | null;
  modelName?: string | null;
  autoUpdate?: boolean | null;
  schedule?: CompileSchedule | null;
  /** The server didn't record what the run was started with. */
  parametersUnavailable: boolean;
  error: string | null;
  createdAt?: number;
  startedAt?: number;
  finishedAt?: number;
  changes: { Created: number; Updated: number; Deleted: number } | null;
  completionStatus: string | null;
  /** Null until the caller fills it from the outputs' own request. */
  outputs: readonly CompileRunOutput[] | null;
  meta: CompileRunMeta | null;
}

export function toRunDetails(run: CompileRunRecord, fallbackTarget: string): CompileRunDetails {
  const { taskId, params, changes } = run;
  return {
    ...runView(run),
    id: taskId,
    taskId,
    sources: params?.sources ?? [],
    toUri: params?.toUri ?? fallbackTarget,
    skillUri: params?.skillUri ?? undefined,
    instruction: params?.instruction,
    modelName: params?.modelName,
    autoUpdate: params?.autoUpdate,
    schedule: params?.schedule,
    parametersUnavailable: !params,
    error: run.error,
    createdAt: secondsToMillis(run.createdAtSeconds),
    startedAt: secondsToMillis(run.startedAtSeconds),
    finishedAt: secondsToMillis(run.finishedAtSeconds),
    changes: changes && { Created: changes.created, Updated: changes.updated, Deleted: changes.deleted },
    completionStatus: run.completionStatus,
    outputs: null,
    meta: run.meta,
  };
}
