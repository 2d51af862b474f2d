import { Worker } from 'node:worker_threads';
import type { SessionWork } from './session-work';

/** Runs one session task. Rejects with the error that the task throws. */
export type RunSessionWork = <Name extends keyof SessionWork>(
  name: Name,
  ...args: Parameters<SessionWork[Name]>
) => Promise<Awaited<ReturnType<SessionWork[Name]>>>;

/** Messages between the main process and a thread. */
export interface ThreadTask {
  name: keyof SessionWork;
  args: unknown[];
}
export type ThreadResult = { result: unknown } | { error: string };

interface OpenTask extends ThreadTask {
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const MAX_THREADS = 3;
// Without limits, a thread that has read thousands of logs retains several times this much memory.
const MEMORY = { maxYoungGenerationSizeMb: 8, maxOldGenerationSizeMb: 256 };
/** Longer than the Activity page's polling interval. */
const IDLE_MS = 60_000;

/** A pool of worker threads, which start on demand and exit when idle. */
export class SessionThreads {
  readonly #waiting: OpenTask[] = [];
  /** Each thread with its current task. */
  readonly #threads = new Map<Worker, OpenTask | undefined>();
  #end: NodeJS.Timeout | undefined;

  readonly run: RunSessionWork = (name, ...args) =>
    new Promise((resolve, reject) => {
      this.#waiting.push({ name, args, resolve: resolve as (result: unknown) => void, reject });
      this.#startNext();
    });

  #startNext(): void {
    const thread = this.#waiting.length > 0 ? this.#freeThread() : undefined;
    if (!thread) return;
    const task = this.#waiting.shift()!;
    this.#threads.set(thread, task);
    thread.ref();
    thread.postMessage({ name: task.name, args: task.args } satisfies ThreadTask);
  }

  #freeThread(): Worker | undefined {
    for (const [thread, task] of this.#threads) {
      if (!task) return thread;
    }
    return this.#threads.size < MAX_THREADS ? this.#startThread() : undefined;
  }

  #startThread(): Worker {
    // The build puts the worker script beside this file.
    const thread = new Worker(new URL('./session-worker.js', import.meta.url), { resourceLimits: MEMORY });
    thread.on('message', (response: ThreadResult) => {
      const task = this.#threads.get(thread);
      this.#threads.set(thread, undefined);
      // An idle thread must not prevent the application from exiting.
      thread.unref();
      clearTimeout(this.#end);
      this.#end = setTimeout(() => this.#endThreads(), IDLE_MS).unref();
      this.#startNext();
      if ('error' in response) task?.reject(response.error);
      else task?.resolve(response.result);
    });
    // A crashed thread fails only its own task; the next task gets a new thread.
    thread.on('error', (error) => this.#threads.get(thread)?.reject(error));
    thread.on('exit', () => {
      this.#threads.delete(thread);
      this.#startNext();
    });
    return thread;
  }

  #endThreads(): void {
    for (const [thread, task] of this.#threads) {
      if (task) continue;
      this.#threads.delete(thread);
      thread.terminate();
    }
  }
}
