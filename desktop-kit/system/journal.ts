import { appendFileSync, closeSync, fdatasync, mkdirSync, openSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { promisify } from 'node:util';
import { explainFullDisk } from './full-disk';
import { OWNER_ONLY } from './json-file';
import { readTextFileIfPresent } from './regular-file';

// Flushing after each line would take longer than all else that leads to it.
const FLUSH_DELAY_MS = 1000;

const flush = promisify(fdatasync);

/** A file of JSON lines. Adding one costs the same however many there are. */
export class Journal {
  /** The descriptor of the file, open from the first entry until it is removed. */
  #file?: number;
  #flushTimer?: NodeJS.Timeout;
  #flushing?: Promise<void>;

  constructor(private readonly path: string) {}

  /** Leaves out a line that a crash has cut. Throws for a file that can't be read. */
  async read(): Promise<unknown[]> {
    const text = (await readTextFileIfPresent(this.path)) ?? '';
    return text.split('\n').flatMap((line) => {
      try {
        return [JSON.parse(line)];
      } catch {
        return [];
      }
    });
  }

  /** Once this returns, the entry outlives the process. A power cut can lose those of the last second. */
  append(entry: unknown): void {
    try {
      this.#file ??= this.#open();
      // Synchronous, because a short write takes less time than handing it to another thread. The line before may
      // have been cut.
      appendFileSync(this.#file, `\n${JSON.stringify(entry)}`);
    } catch (error) {
      throw explainFullDisk(error, dirname(this.path));
    }
    const file = this.#file;
    this.#flushTimer ??= setTimeout(() => {
      this.#flushTimer = undefined;
      this.#flushing = flush(file).catch(() => {});
    }, FLUSH_DELAY_MS).unref();
  }

  async remove(): Promise<void> {
    clearTimeout(this.#flushTimer);
    this.#flushTimer = undefined;
    await this.#flushing;
    if (this.#file !== undefined) closeSync(this.#file);
    this.#file = undefined;
    await rm(this.path, { force: true });
  }

  #open(): number {
    mkdirSync(dirname(this.path), { recursive: true });
    return openSync(this.path, 'a', OWNER_ONLY);
  }
}
