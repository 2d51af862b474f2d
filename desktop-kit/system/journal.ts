import { appendFile, mkdir, open, rm } from 'node:fs/promises';
import { dirname } from 'node:path';
import { OWNER_ONLY } from './json-file';
import { readTextFile } from './regular-file';

// Flushing after each line would take longer than all else that leads to it.
const FLUSH_DELAY_MS = 1000;

/** A file of JSON lines. Adding one costs the same however many there are. */
export class Journal {
  #flushTimer?: NodeJS.Timeout;
  #flushing?: Promise<void>;

  constructor(private readonly path: string) {}

  /** Leaves out a line that a crash has cut. Throws for a file that can't be read. */
  async read(): Promise<unknown[]> {
    const text = await readTextFile(this.path).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return '';
      throw error;
    });
    return text.split('\n').flatMap((line) => {
      try {
        return [JSON.parse(line)];
      } catch {
        return [];
      }
    });
  }

  /** Once this resolves, the entry outlives the process. A power cut can lose those of the last second. */
  async append(entry: unknown): Promise<void> {
    // The line before may have been cut.
    const add = () => appendFile(this.path, `\n${JSON.stringify(entry)}`, { mode: OWNER_ONLY });
    await add().catch(async (error: NodeJS.ErrnoException) => {
      if (error.code !== 'ENOENT') throw error;
      await mkdir(dirname(this.path), { recursive: true });
      await add();
    });
    this.#flushTimer ??= setTimeout(() => {
      this.#flushTimer = undefined;
      this.#flushing = this.#flush();
    }, FLUSH_DELAY_MS).unref();
  }

  async remove(): Promise<void> {
    clearTimeout(this.#flushTimer);
    this.#flushTimer = undefined;
    await this.#flushing;
    await rm(this.path, { force: true });
  }

  async #flush(): Promise<void> {
    try {
      const file = await open(this.path, 'r+');
      await file.datasync().finally(() => file.close());
    } catch {}
  }
}
