import { appendFileSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { OWNER_ONLY } from '@desktop-kit/system/json-file';

export interface LogFileLimits {
  /** In bytes. A day's log continues in a new file beyond this size. */
  maxFileSize: number;
  retentionDays: number;
}

const DAY_MS = 24 * 60 * 60 * 1000;

/** The files of one log: `name-2026-01-31-1.log`, the second of that day `-2`. */
export class LogFiles {
  #day = '';
  #part = 1;
  #size = 0;

  constructor(
    private readonly folder: string,
    private readonly name: string,
    private readonly limits: LogFileLimits,
  ) {}

  /** Writes synchronously, so that the last entries before a crash aren't lost. */
  append(text: string): void {
    try {
      const day = dayOf(Date.now());
      if (day !== this.#day) this.#startDay(day);
      const size = Buffer.byteLength(text);
      if (this.#size > 0 && this.#size + size > this.limits.maxFileSize) {
        this.#part++;
        this.#size = 0;
      }
      appendFileSync(this.#path(day, this.#part), text, { mode: OWNER_ONLY });
      this.#size += size;
    } catch {
      // A full disk or a deleted folder loses log lines, but must not crash the application.
      this.#day = '';
    }
  }

  /** Continues the day's last file, and deletes expired files. */
  #startDay(day: string): void {
    mkdirSync(this.folder, { recursive: true });
    const oldest = dayOf(Date.now() - this.limits.retentionDays * DAY_MS);
    this.#part = 1;
    for (const file of readdirSync(this.folder)) {
      const [, name, fileDay, part] = /^(.+)-(\d{4}-\d\d-\d\d)-(\d+)\.log$/.exec(file) ?? [];
      if (name !== this.name || !fileDay) continue;
      if (fileDay < oldest) rmSync(join(this.folder, file), { force: true });
      if (fileDay === day) this.#part = Math.max(this.#part, Number(part));
    }
    this.#size = statSync(this.#path(day, this.#part), { throwIfNoEntry: false })?.size ?? 0;
    this.#day = day;
  }

  #path(day: string, part: number): string {
    return join(this.folder, `${this.name}-${day}-${part}.log`);
  }
}

function dayOf(time: number): string {
  return new Date(time).toISOString().slice(0, 10);
}
