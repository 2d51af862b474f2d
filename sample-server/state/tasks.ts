import { randomUUID } from 'node:crypto';
import { setTimeout as delay } from 'node:timers/promises';
import { missing } from '../http/refusal';

type TaskStatus = 'pending' | 'running' | 'cancelling' | 'completed' | 'failed' | 'cancelled';

export interface Task {
  task_id: string;
  task_type: string;
  status: TaskStatus;
  stage: string;
  resource_id?: string;
  error: string | null;
  created_at: number;
  updated_at: number;
  created_at_iso: string;
  updated_at_iso: string;
  processing_seconds?: number;
  result: TaskResult | null;
  meta: Record<string, unknown> | null;
}
export interface TaskResult {
  root_uri?: string;
  uri?: string;
  archive_uri?: string;
  to?: string;
  memory_diff_uri?: string;
  reindexed_items?: number;
}

interface TaskEvent {
  message: string;
  stage: string;
  status: TaskStatus;
  timestamp: number;
  timestamp_iso: string;
}

/** A task with its server-only fields. */
export interface TaskRecord {
  owner: string;
  task: Task;
  events: TaskEvent[];
}

export interface TaskPlan {
  owner: string;
  type: string;
  resource?: string;
  meta?: Record<string, unknown>;
  /** Runs in the last stage. Throwing fails the task. */
  work(): TaskResult;
}

/** Controls how tasks run. Tests can make them instant, slow or failing. */
export interface TaskConduct {
  stageMs: number;
  outcome: 'completed' | 'failed' | 'cancelled';
}

const STAGES: Record<string, string[]> = {
  add_resource: ['started', 'fetching', 'parsing', 'processing_queue'],
  connector_import: ['started', 'fetching', 'parsing', 'processing_queue'],
  session_commit: ['started', 'extracting', 'finalizing'],
  compile: ['started', 'fetching', 'extracting', 'finalizing'],
};
const OTHER_STAGES = ['started', 'processing_queue'];
const FINAL: TaskStatus[] = ['completed', 'failed', 'cancelled'];
const isFinal = ({ status }: Task) => FINAL.includes(status);

/** The background tasks of all users, newest first. */
export class Tasks {
  #running = new Map<string, Promise<Task>>();

  constructor(
    readonly conduct: TaskConduct,
    readonly records: TaskRecord[] = [],
  ) {
    for (const record of records) {
      if (!isFinal(record.task)) advance(record, 'failed', 'completed', 'The server was restarted');
    }
  }

  start({ owner, type, resource, meta, work }: TaskPlan): Task {
    const record = newRecord(owner, type, resource, meta);
    this.records.unshift(record);
    const { task } = record;
    this.#running.set(task.task_id, this.#run(record, work));
    return task;
  }

  of(owner: string): Task[] {
    return this.records.filter((record) => record.owner === owner).map(({ task }) => task);
  }

  get(id: string, owner: string): TaskRecord {
    const record = this.records.find(({ task }) => task.task_id === id);
    if (record?.owner !== owner) throw missing(`Task ${id}`);
    return record;
  }

  cancel(id: string, owner: string): Task {
    const record = this.get(id, owner);
    if (!isFinal(record.task)) advance(record, 'cancelling', record.task.stage, 'Cancelling');
    return record.task;
  }

  /** Resolves with the finished task, unless the signal aborts first. */
  async finished(task: Task, signal?: AbortSignal): Promise<Task> {
    const left = new Promise<never>((_, reject) => {
      signal?.addEventListener('abort', () => reject(signal.reason), { once: true });
    });
    return Promise.race([this.#running.get(task.task_id) ?? task, left]);
  }

  async #run(record: TaskRecord, work: () => TaskResult): Promise<Task> {
    const { task } = record;
    const cancelled = () => task.status === 'cancelling';
    for (const stage of STAGES[task.task_type] ?? OTHER_STAGES) {
      await delay(this.conduct.stageMs, undefined, { ref: false });
      if (cancelled()) break;
      advance(record, 'running', stage, stage);
    }
    await delay(this.conduct.stageMs, undefined, { ref: false });
    const { outcome } = this.conduct;
    if (cancelled() || outcome === 'cancelled') {
      advance(record, 'cancelled', 'completed', 'Cancelled');
    } else if (outcome === 'failed') {
      advance(record, 'failed', 'completed', 'Failed for a test');
    } else {
      try {
        task.result = work();
        advance(record, 'completed', 'completed', 'Completed');
      } catch (error) {
        advance(record, 'failed', 'completed', error instanceof Error ? error.message : String(error));
      }
    }
    this.#running.delete(task.task_id);
    return task;
  }
}

/** A task that ended before the server started. */
export function pastTask(
  plan: Omit<TaskPlan, 'work'>,
  end: { at: number; error?: string; result?: TaskResult },
): TaskRecord {
  const record = newRecord(plan.owner, plan.type, plan.resource, plan.meta, end.at - 20_000);
  record.task.result = end.error ? null : (end.result ?? null);
  advance(record, end.error ? 'failed' : 'completed', 'completed', end.error ?? 'Completed', end.at);
  return record;
}

function newRecord(
  owner: string,
  type: string,
  resource?: string,
  meta: Record<string, unknown> | null = null,
  at = Date.now(),
): TaskRecord {
  const iso = new Date(at).toISOString();
  const seconds = at / 1000;
  const task: Task = {
    task_id: randomUUID(),
    task_type: type,
    status: 'pending',
    stage: 'queued',
    resource_id: resource,
    error: null,
    created_at: seconds,
    updated_at: seconds,
    created_at_iso: iso,
    updated_at_iso: iso,
    result: null,
    meta,
  };
  return {
    owner,
    task,
    events: [
      { message: 'Queued', stage: 'queued', status: 'pending', timestamp: seconds, timestamp_iso: iso },
    ],
  };
}

function advance(
  record: TaskRecord,
  status: TaskStatus,
  stage: string,
  message: string,
  at = Date.now(),
): void {
  const { task, events } = record;
  const iso = new Date(at).toISOString();
  const seconds = at / 1000;
  Object.assign(task, { status, stage, updated_at: seconds, updated_at_iso: iso });
  if (status === 'failed') task.error = message;
  if (FINAL.includes(status)) task.processing_seconds = seconds - task.created_at;
  events.push({ message, stage, status, timestamp: seconds, timestamp_iso: iso });
}
