import { spawn } from 'node:child_process';
import { text } from 'node:stream/consumers';
import { runProcess } from '@desktop-kit/system/child-process';
import type { Application } from '../end-to-end/testing/application';

export function report(title: string, figures: string): void {
  console.log(`${title.padEnd(20)}${figures}`);
}

export function median(values: number[]): number {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!;
}

/** Returns the main process's current memory use. */
export async function megabytesOf({ process }: Application): Promise<number> {
  const { stdout } = await runProcess('ps', ['-o', 'rss=', '-p', String(process.pid)]);
  return Number(stdout) / 1024;
}

/**
 * Watches the main process's memory use. Returns a function that ends this and resolves with the largest value.
 * A process of its own asks, because each start of one would stop the sample server, which runs in this process.
 */
export function watchMegabytesOf({ process }: Application): () => Promise<number> {
  const watcher = spawn('sh', ['-c', `while ps -o rss= -p ${process.pid}; do sleep 0.05; done`]);
  const output = text(watcher.stdout);
  return async () => {
    watcher.kill();
    return Math.max(...(await output).trim().split(/\s+/).map(Number)) / 1024;
  };
}
