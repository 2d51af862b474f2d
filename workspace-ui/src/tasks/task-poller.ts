import {
  classifyTaskQueryError,
  isTerminalTaskStatus,
  mergeTaskResponse,
  type TaskService,
  type TaskSnapshot,
} from './task-model';
import type { TaskPollMonitor } from './task-monitoring';

const LONGEST_DELAY_MS = 30_000;

/** What the poller needs to know of a followed task, and what it writes there. */
export interface PolledTask {
  readonly service: TaskService;
  readonly monitor?: TaskPollMonitor;
  snapshot: TaskSnapshot;
  /** When to ask next, in epoch milliseconds. */
  due: number;
  /** Failed questions since the last good answer. */
  failures: number;
  /** The question that is on its way. */
  request?: AbortController;
}

export interface PollingOptions {
  /** Milliseconds between two good answers. */
  interval: number;
  /** Questions on their way at once, over all tasks. */
  concurrency: number;
}

/** Asks about every task that isn't over, the longest waiting first. Owns the one timer for it. */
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

  /** After every change of the tasks. A full house sets no timer: whichever question ends comes back here. */
  schedule(): void {
    clearTimeout(this.#timer);
    const [next] = this.#waiting();
    if (!next || !this.#running || this.#isFull()) return;
    this.#timer = setTimeout(() => this.#askDue(), Math.max(0, next.due - Date.now()));
  }

  #isFull(): boolean {
    return this.#inFlight.size >= this.#options.concurrency;
  }

  #waiting(): PolledTask[] {
    return [...this.#tasks.values()].filter(isPollable).sort((a, b) => a.due - b.due);
  }

  #askDue(): void {
    const now = Date.now();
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
    // What became final meanwhile stays so, whatever an older answer says.
    if (!request.signal.aborted && !isTerminalTaskStatus(task.snapshot.status)) {
      task.snapshot = snapshot;
      task.failures = snapshot.queryError ? task.failures + 1 : 0;
      task.due = Date.now() + Math.min(LONGEST_DELAY_MS, this.#options.interval * 2 ** task.failures);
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

/** The host tells of its own tasks; a memory task that the server doesn't know has no more to say. */
function isPollable({ request, snapshot }: PolledTask): boolean {
  const isForgotten = snapshot.kind === 'memory' && snapshot.queryError?.code === 'not-found';
  return (
    !request && !snapshot.origins.includes('host') && !isTerminalTaskStatus(snapshot.status) && !isForgotten
  );
}
