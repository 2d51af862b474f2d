import { parentPort } from 'node:worker_threads';
import { thrownMessage } from '@shared/thrown-values';
import type { ThreadResult, ThreadTask } from './session-threads';
import { SESSION_WORK } from './session-work';

/** The worker thread's entry point. It receives one task at a time. */
parentPort!.on('message', async (task: ThreadTask) => parentPort!.postMessage(await resultOf(task)));

async function resultOf({ name, args }: ThreadTask): Promise<ThreadResult> {
  try {
    const work = SESSION_WORK[name] as (...args: unknown[]) => unknown;
    return { result: await work(...args) };
  } catch (error) {
    return { error: thrownMessage(error) };
  }
}
