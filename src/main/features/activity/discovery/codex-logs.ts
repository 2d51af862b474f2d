import { logFileName } from '../parsers/shared/session-file-ids';
import type { IndexedSessionFile } from './indexed-session-file';

/**
 * Matches `rollout-<time>-<thread>`. When an earlier message is edited, the thread goes on in a new log, whose
 * own id follows that of the thread.
 */
const ROLLOUT_NAME = /^rollout-(\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d)-([^_]+)(?:_(.+))?$/;
const PACKED = '.zst';

interface Thread {
  logsById: Record<string, string>;
  /** The log that was begun last. Undefined while the thread has only its first one. */
  latest?: { file: IndexedSessionFile; begun: string };
}

/** Leaves one log of each Codex thread, with the paths of those that it may continue. Expects newest first. */
export function withoutEarlierCodexLogs(files: readonly IndexedSessionFile[]): IndexedSessionFile[] {
  const paths = new Set(files.flatMap(({ agentId, filePath }) => (agentId === 'codex' ? filePath : [])));
  // While Codex packs a log, both files exist.
  const hasOriginal = ({ agentId, filePath }: IndexedSessionFile) =>
    agentId === 'codex' && filePath.endsWith(PACKED) && paths.has(filePath.slice(0, -PACKED.length));

  const threads = new Map<string, Thread>();
  const threadOfFile = new Map<IndexedSessionFile, Thread>();
  const logs = files.filter((file) => !hasOriginal(file));
  for (const file of logs) {
    if (file.agentId !== 'codex') continue;
    const [, begun = '', threadId, ownId] = ROLLOUT_NAME.exec(logFileName(file.filePath)) ?? [];
    if (!threadId) continue;
    const thread = threads.get(threadId) ?? { logsById: {} };
    thread.logsById[ownId ?? threadId] ??= file.filePath;
    // Packing may change a file's time.
    if (ownId && begun > (thread.latest?.begun ?? '')) thread.latest = { file, begun };
    threads.set(threadId, thread);
    threadOfFile.set(file, thread);
  }
  return logs.flatMap((file) => {
    const thread = threadOfFile.get(file);
    if (!thread?.latest) return file;
    return thread.latest.file === file ? { ...file, earlierLogs: thread.logsById } : [];
  });
}
