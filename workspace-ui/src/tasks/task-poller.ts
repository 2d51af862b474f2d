import {
  classifyTaskQueryError,
  isTerminalTaskStatus,
  mergeTaskResponse,
  type TaskService,
  type TaskSnapshot,
} from './task-model';
import type { TaskPollMonitor } from './task-monitoring';

const LONGEST_DELAY_MS = 30_000;

/** The fields of a tracked task that the poller reads and writes. */
export interface PolledTask {
  readonly service: TaskService;
  readonly monitor?: TaskPollMonitor;
  snapshot: TaskSnapshot;
  /** When to poll next, in epoch milliseconds. */
  due: number;
  /** Failed polls since the last successful one. */
  failures: number;
  /** The poll in flight. */
  request?: AbortController;
}

export interface PollingOptions {
  /** Milliseconds between successful polls. */
  interval: number;
  /** The maximum number of polls in flight, over all tasks. */
  concurrency: number;
}

/** Polls every unfinished task, longest waiting first, using a single timer. */
export class TaskPoller {
  readonly #tasks: ReadonlyMap<string, PolledTask>;
  readonly #publish: () => void;
  readonly #options: PollingOptions;
  readonly #inFlight = new Set<AbortController>();
  #running = false;
  #timer: ReturnType<typeof setTimeout> | undefined;

  constructor(tasks: ReadonlyMap<string, PolledTask>, publish: () => void, options: PollingOptions) {
    this.#tasks = tasks;
    this.#publish = publish;
    this.#options = options;
  }

  start(): () => void {
    this.#running = true;
    this.schedule();
    return () => {
      this.#running = false;
      clearTimeout(this.#timer);
      for (const request of [...this.#inFlight]) request.abort();
    };
  }

  /**
   * Call after every change to the tasks. At the concurrency limit no timer is set, since each finished poll
   * reschedules.
   */
  schedule(): void {
    clearTimeout(this.#timer);
    const [next] = this.#waiting();
    if (!next || !this.#running || this.#isFull()) return;
    this.#timer = setTimeout(() => this.#askDue(), Math.max(0, next.due - performance.now()));
  }

  #isFull(): boolean {
    return this.#inFlight.size >= this.#options.concurrency;
  }

  #waiting(): PolledTask[] {
    return [...this.#tasks.values()].filter(isPollable).sort((a, b) => a.due - b.due);
  }

  #askDue(): void {
    const now = performance.now();
    for (const task of this.#waiting()) {
      if (this.#isFull() || task.due > now) break;
      void this.#ask(task);
    }
    this.schedule();
  }

  async #ask(task: PolledTask): Promise<void> {
    const request = new AbortController();
    const leave = () => {
      this.#inFlight.delete(request);
      if (task.request === request) task.request = undefined;
    };
    request.signal.addEventListener('abort', () => {
      leave();
      this.schedule();
    });
    task.request = request;
    this.#inFlight.add(request);
    const snapshot = await askedSnapshot(task, request.signal);
    leave();
    // A stale response must not overwrite a status that became final meanwhile.
    if (!request.signal.aborted && !isTerminalTaskStatus(task.snapshot.status)) {
      task.snapshot = snapshot;
      task.failures = snapshot.queryError ? task.failures + 1 : 0;
      task.due = performance.now() + Math.min(LONGEST_DELAY_MS, this.#options.interval * 2 ** task.failures);
      this.#publish();
    }
    this.schedule();
  }
}

async function askedSnapshot(task: PolledTask, signal: AbortSignal): Promise<TaskSnapshot> {
  const poll = task.monitor?.begin(task.service, signal);
  try {
    const answer = await (poll?.service ?? task.service).getTask(task.snapshot.id, signal);
    const snapshot = mergeTaskResponse(task.snapshot, answer);
    poll?.succeed();
    return snapshot;
  } catch (error) {
    const queryError = classifyTaskQueryError(error);
    poll?.fail(error, queryError.code === 'invalid-response' ? 'protocol' : 'request');
    return { ...task.snapshot, queryError };
  }
}

/** Host tasks aren't polled, nor are memory tasks that the server doesn't know. */
function isPollable({ request, snapshot }: PolledTask): boolean {
  const isForgotten = snapshot.kind === 'memory' && snapshot.queryError?.code === 'not-found';
  return (
    !request && !snapshot.origins.includes('host') && !isTerminalTaskStatus(snapshot.status) && !isForgotten
  );
}
