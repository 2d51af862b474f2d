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
