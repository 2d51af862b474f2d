import {
  ANTIGRAVITY_BRAIN_ID_RE,
  extractZcodeSessionId,
  KIMI_SESSION_ID_RE,
  logFileName,
  logFolderName,
  OPENCODE_DB_URI_PREFIX,
} from '../parsers/shared/session-file-ids';

/** The location of one session on a machine. */
export interface IndexedSessionFile {
  agentId: string;
  /** An absolute path, or the address of a session in a database. */
  filePath: string;
  mtimeMs: number;
  /** In bytes. A session in a database has none. */
  size?: number;
  /** Codex only: the paths of the logs that this one may continue, by id. */
  earlierLogs?: Readonly<Record<string, string>>;
}

const UUID_RE = /[0-9a-f]{8}(?:-[0-9a-f]{4}){3}-[0-9a-f]{12}/i;

export function indexedSessionFile(
  agentId: string,
  filePath: string,
  mtimeMs: number,
  size?: number,
): IndexedSessionFile {
  return { agentId, filePath, mtimeMs, size };
}

export function newestFirst(files: IndexedSessionFile[]): IndexedSessionFile[] {
  return files.sort((a, b) => b.mtimeMs - a.mtimeMs);
}

/** Returns the agent's own session id, which the plug-ins use to name their files. */
export function extractSessionIdFromPath(agentId: string, filePath: string): string {
  if (filePath.startsWith(OPENCODE_DB_URI_PREFIX)) return filePath.slice(OPENCODE_DB_URI_PREFIX.length);
  return idByLayout(agentId, filePath) || uuidIn(filePath) || logFileName(filePath);
}

function idByLayout(agentId: string, filePath: string): string | undefined {
  switch (agentId) {
    case 'antigravity':
      return ANTIGRAVITY_BRAIN_ID_RE.exec(filePath)?.[1];
    case 'kimicode':
      return KIMI_SESSION_ID_RE.exec(filePath)?.[1];
    case 'zcode':
      return extractZcodeSessionId(filePath);
    case 'copilot':
    case 'dsh':
      return logFolderName(filePath);
    default:
      return undefined;
  }
}

function uuidIn(filePath: string): string | undefined {
  return (UUID_RE.exec(logFileName(filePath)) ?? UUID_RE.exec(logFolderName(filePath)))?.[0];
}
