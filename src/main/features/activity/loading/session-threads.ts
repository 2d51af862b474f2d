import { Worker } from 'node:worker_threads';
import type { SessionWork } from './session-work';

/** Does one piece of session work. Rejects with what the work raises. */
export type RunSessionWork = <Name extends keyof SessionWork>(
  name: Name,
  ...args: Parameters<SessionWork[Name]>
) => Promise<Awaited<ReturnType<SessionWork[Name]>>>;

/** Messages between the main process and a thread. */
export interface ThreadTask {
  name: keyof SessionWork;
  args: unknown[];
}
export type ThreadAnswer = { result: unknown } | { error: string };

interface OpenTask extends ThreadTask {
  resolve(result: unknown): void;
  reject(error: unknown): void;
}

const MAX_THREADS = 3;
// Left to itself, a thread that has read thousands of logs keeps several times as much.
const MEMORY = { maxYoungGenerationSizeMb: 8, maxOldGenerationSizeMb: 256 };
/** Longer than the page of sessions waits between two looks. */
const IDLE_MS = 60_000;

/** Threads start when there is work for them and end when there was none for a while. */
export class SessionThreads {
  readonly #waiting: OpenTask[] = [];
  /** Every thread and what it does now. */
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
    // The build puts it beside this file.
    const thread = new Worker(new URL('./session-worker.js', import.meta.url), { resourceLimits: MEMORY });
    thread.on('message', (answer: ThreadAnswer) => {
      const task = this.#threads.get(thread);
      this.#threads.set(thread, undefined);
      // An idle thread doesn't keep the application from ending.
      thread.unref();
      clearTimeout(this.#end);
      this.#end = setTimeout(() => this.#endThreads(), IDLE_MS).unref();
      this.#startNext();
      if ('error' in answer) task?.reject(answer.error);
      else task?.resolve(answer.result);
    });
    // A thread that breaks costs its own task; the next task gets a new one.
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
