import { closeSync, openSync, readSync, statSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { ActivityService } from '@main/features/activity/activity.service';
import { ANTIGRAVITY_BRAIN_ROOTS } from '@main/features/activity/discovery/antigravity-transcripts';
import { SESSION_ROOTS } from '@main/features/activity/discovery/session-roots';
import { entriesOfSync } from '@main/shared/folder-entries';

/**
 * Prints the milliseconds needed to load the first page of sessions or, with the argument "bare", those of a
 * minimal loop over the same files. Each run is a new process, so caches are cold.
 */
const PAGE_SIZE = 50;
/** The most that the client reads of one log. */
const MAX_LOG_BYTES = 3_000_000;

const started = performance.now();
if (process.argv[2] === 'bare') readNewestLogs();
else await new ActivityService().listSessionsPage();
console.log(performance.now() - started);

/** Lists all folders with logs, and reads and parses the newest logs. */
function readNewestLogs(): void {
  const roots = [...SESSION_ROOTS.map(({ path }) => path), ...ANTIGRAVITY_BRAIN_ROOTS];
  const newest = roots
    .flatMap((root) => logsIn(join(homedir(), root)))
    .map((path) => ({ path, changed: statSync(path).mtimeMs }))
    .sort((a, b) => b.changed - a.changed)
    .slice(0, PAGE_SIZE);
  const bytes = Buffer.alloc(MAX_LOG_BYTES);
  for (const { path } of newest) {
    const file = openSync(path, 'r');
    const text = bytes.toString('utf8', 0, readSync(file, bytes));
    closeSync(file);
    for (const line of text.split('\n')) parse(line);
  }
}

function logsIn(folder: string): string[] {
  return entriesOfSync(folder).flatMap((entry) => {
    const path = join(folder, entry.name);
    if (entry.isDirectory()) return logsIn(path);
    return /\.jsonl(\.zstd)?$/.test(entry.name) ? [path] : [];
  });
}

function parse(line: string): unknown {
  try {
    return JSON.parse(line);
  } catch {
    return undefined;
  }
}
