import type { SessionSummary } from '@shared/sessions';
import type { IndexedSessionFile } from '../discovery/indexed-session-file';
import type { ParsedLog } from './session-log';

interface ParsedFile {
  mtimeMs: number;
  /** Some file systems and copies keep the modification time of a log that has grown. */
  size: number | undefined;
  parsedAt: number;
  /** Null for a log without a session. */
  summary: SessionSummary | null;
}

/** Enough for thousands of sessions of typical length. */
const MAX_BYTES = 48_000_000;

/**
 * A chat's index time is that of its last inbound message, and replies may still follow, so cached chats
 * expire.
 */
const CHAT_LIFETIME_MS = 15_000;

/**
 * Caches parsed logs for all machines. Summaries are small and never evicted; full sessions are evicted least
 * recently used first.
 */
export class ParsedSessions {
  readonly #files = new Map<string, ParsedFile>();
  /** The paths of each session's logs, by machine and session id. */
  readonly #paths = new Map<string, Set<string>>();
  /** Ordered by last use. */
  readonly #logs = new Map<string, ParsedLog>();
  #bytes = 0;

  set(machineId: string, { filePath, mtimeMs, size }: IndexedSessionFile, log: ParsedLog): void {
    const key = keyOf(machineId, filePath);
    const earlierId = this.#files.get(key)?.summary?.id;
    if (earlierId !== log.summary?.id) {
      if (earlierId) this.#paths.get(keyOf(machineId, earlierId))?.delete(filePath);
      if (log.summary) this.#addPath(keyOf(machineId, log.summary.id), filePath);
    }
    this.#files.set(key, { mtimeMs, size, parsedAt: Date.now(), summary: log.summary });
    this.#drop(key);
    this.#logs.set(key, log);
    this.#bytes += log.detail.length;
    for (const oldest of this.#logs.keys()) {
      if (this.#bytes <= MAX_BYTES) break;
      this.#drop(oldest);
    }
  }

  /** Returns null for a log without a session, and undefined if the log changed since it was parsed. */
  getSummary(machineId: string, file: IndexedSessionFile): SessionSummary | null | undefined {
    const parsed = this.#files.get(keyOf(machineId, file.filePath));
    if (parsed?.mtimeMs !== file.mtimeMs || parsed.size !== file.size) return undefined;
    const isOldChat = file.agentId === 'hollowmere' && Date.now() - parsed.parsedAt >= CHAT_LIFETIME_MS;
    return isOldChat ? undefined : parsed.summary;
  }

  /** Returns undefined on a cache miss. */
  getLog(machineId: string, file: IndexedSessionFile): ParsedLog | undefined {
    const isKnown = this.getSummary(machineId, file) !== undefined;
    return isKnown ? this.#use(keyOf(machineId, file.filePath)) : undefined;
  }

  /** Returns the paths of the logs that held the session when they were last read. */
  pathsOf(machineId: string, sessionId: string): ReadonlySet<string> {
    return this.#paths.get(keyOf(machineId, sessionId)) ?? new Set();
  }

  /** Returns the cached summary, even if its log has since changed or been deleted. */
  findSummary(machineId: string, sessionId: string): SessionSummary | undefined {
    return this.#files.get(this.#keyOfSession(machineId, sessionId))?.summary ?? undefined;
  }

  findLog(machineId: string, sessionId: string): ParsedLog | undefined {
    return this.#use(this.#keyOfSession(machineId, sessionId));
  }

  #keyOfSession(machineId: string, sessionId: string): string {
    const [path] = this.pathsOf(machineId, sessionId);
    return path === undefined ? '' : keyOf(machineId, path);
  }

  #addPath(session: string, filePath: string): void {
    const paths = this.#paths.get(session) ?? new Set();
    this.#paths.set(session, paths.add(filePath));
  }

  #use(key: string): ParsedLog | undefined {
    const log = this.#logs.get(key);
    if (!log) return undefined;
    this.#logs.delete(key);
    this.#logs.set(key, log);
    return log;
  }

  #drop(key: string): void {
    this.#bytes -= this.#logs.get(key)?.detail.length ?? 0;
    this.#logs.delete(key);
  }
}

function keyOf(machineId: string, pathOrSession: string): string {
  return `${machineId}::${pathOrSession}`;
}
