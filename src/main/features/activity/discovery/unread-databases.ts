import { statSync } from 'node:fs';
import { join } from 'node:path';
import { textFor } from '@desktop-kit/services/interface-language';
import { entriesOfSync } from '@main/shared/folder-entries';
import type { DatabaseSessions, UnreadDatabase } from './database-sessions';
import { type IndexedSessionFile, newestFirst } from './indexed-session-file';

/** The databases in which newer versions of these agents keep their conversations. */
export const UNKNOWN_DATABASES: readonly { agentId: string; eachIn?: string; path: string }[] = [
  { agentId: 'hermes', path: '.hermes/state.db' },
  { agentId: 'openclaw', eachIn: '.openclaw/agents', path: 'agent/openclaw-agent.sqlite' },
];

/** An agent may write both for a while, and change its database without a conversation. */
const GRACE_MS = 86_400_000;

export function findUnknownDatabases(home: string): DatabaseSessions {
  const unreadDatabases = UNKNOWN_DATABASES.flatMap(({ agentId, eachIn, path }) => {
    const folders = eachIn ? entriesOfSync(join(home, eachIn)).map(({ name }) => join(eachIn, name)) : [''];
    return folders.flatMap((folder) => {
      const database = join(home, folder, path);
      // The newest rows may still be in the write-ahead log.
      const times = [database, `${database}-wal`].map((file) => changeTimeOf(file));
      return times[0] ? { agentId, path: database, mtimeMs: Math.max(...times) } : [];
    });
  });
  return { files: [], unreadDatabases };
}

/** Returns why sessions of agents are missing, by agent. */
export function sessionFailures(
  unread: readonly UnreadDatabase[],
  files: readonly IndexedSessionFile[],
): Record<string, string> {
  const failures: Record<string, string> = {};
  for (const { agentId, path, error, mtimeMs = 0 } of unread) {
    if (error) {
      failures[agentId] = textFor(`无法读取 ${path}：${error}`, `Can't read ${path}: ${error}`);
    } else if (!files.some((file) => file.agentId === agentId && file.mtimeMs + GRACE_MS > mtimeMs)) {
      failures[agentId] ??= textFor(
        `较新的会话保存在 ${path} 中，本应用无法读取这种数据库`,
        `Newer sessions are in ${path}, a database that this application can't read`,
      );
    }
  }
  return failures;
}

/** Adds what an earlier scan found in databases that can't be read now, as far as it is cached. */
export function withCachedSessions(
  files: IndexedSessionFile[],
  unread: readonly UnreadDatabase[],
  known: readonly IndexedSessionFile[],
  isCached: (file: IndexedSessionFile) => boolean,
): IndexedSessionFile[] {
  const agents = new Set(unread.flatMap(({ agentId, error }) => (error ? agentId : [])));
  if (agents.size === 0) return files;
  const paths = new Set(files.map(({ filePath }) => filePath));
  const isMissing = ({ agentId, filePath }: IndexedSessionFile) =>
    agents.has(agentId) && !paths.has(filePath);
  return newestFirst([...files, ...known.filter((file) => isMissing(file) && isCached(file))]);
}

function changeTimeOf(path: string): number {
  try {
    return statSync(path, { throwIfNoEntry: false })?.mtimeMs ?? 0;
  } catch {
    return 0;
  }
}
