import { readMessages, type StoredMessage } from '@main/features/workbench-auth/server-session';
import { rowsOf, type TargetServer, withQuery } from '@main/features/workbench-auth/target-server';
import type { ServerResult } from '@main/shared/server-result';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { extractKxSessionIdFromUri } from '../ids/server-session-ids';
import { listArchives, memoryDiffUriOf, readMemoryDiff } from './archives';
import { type MemoryDiffResult, parseMemoryDiffPayload } from './memory-diff';
import { OWN_SESSIONS_URI } from './server-sessions';

/** The server location of a commit's memory diff. */
interface DiffLocation {
  archiveUri?: string;
  memoryDiffUri?: string;
  remoteSessionId?: string;
}

export interface CommitDiffEntry
  extends DiffLocation,
    Pick<MemoryDiffResult, 'changes' | 'experience' | 'memoryCategories'> {
  /** Those that were committed. Undefined if they can't be read. */
  messages?: readonly StoredMessage[];
}

export interface DiffSearch {
  /** From the record of the commit, or from the log. */
  known: DiffLocation;
  /** The id of the commit's task on the server. */
  taskId?: string;
  /** The ids under which the server may hold the session. */
  candidateIds: readonly string[];
}

const MAX_SEARCHED_SESSIONS = 6;
const MAX_HISTORY_ENTRIES = 30;

/**
 * Fetches the memory changes of a session's latest commit. The list is empty if no diff is found. What was read before
 * stays while the server can't show it.
 */
export async function fetchCommitDiff(
  server: TargetServer,
  search: DiffSearch,
  previous?: CommitDiffEntry,
): Promise<CommitDiffEntry> {
  const location = await locateDiff(server, search);
  const memoryDiffUri =
    location.memoryDiffUri ?? (location.archiveUri && memoryDiffUriOf(location.archiveUri));
  const payload =
    memoryDiffUri && (await readMemoryDiff((path) => server.lookWithTimeout(path), memoryDiffUri));
  const { changes, experience, memoryCategories, ...diff } = parseMemoryDiffPayload(payload);
  const archiveUri = location.archiveUri ?? diff.archiveUri;
  // An archive never changes.
  const known = !archiveUri || archiveUri === previous?.archiveUri ? previous : undefined;
  const messages = known?.messages ?? (await readArchived(server, archiveUri));
  if (known && !isRecord(payload)) return { ...known, messages };
  return {
    archiveUri,
    memoryDiffUri,
    remoteSessionId: extractKxSessionIdFromUri(archiveUri ?? memoryDiffUri) ?? location.remoteSessionId,
    changes,
    experience,
    memoryCategories,
    messages,
  };
}

async function locateDiff(
  server: TargetServer,
  { known, taskId, candidateIds }: DiffSearch,
): Promise<DiffLocation> {
  if (known.memoryDiffUri) return known;
  let found = known;
  if (taskId) {
    const response = await server.lookWithTimeout(`/api/v1/tasks/${encodeURIComponent(taskId)}`);
    found = { ...found, ...taskResult(response.ok ? response.result : undefined) };
  }
  for (const remoteSessionId of candidateIds.slice(0, MAX_SEARCHED_SESSIONS)) {
    if (found.memoryDiffUri) break;
    const ofTask = await latestCommitResult(server, remoteSessionId);
    if (ofTask.archiveUri || ofTask.memoryDiffUri) found = { ...found, ...ofTask, remoteSessionId };
    if (!found.archiveUri) found = { ...found, ...(await latestArchive(server, remoteSessionId)) };
  }
  return found;
}

async function latestCommitResult(server: TargetServer, remoteSessionId: string): Promise<DiffLocation> {
  const query = { task_type: 'session_commit', resource_id: remoteSessionId, limit: 1 };
  const response = await server.lookWithTimeout(withQuery('/api/v1/tasks', query));
  return taskResult([...rowsOf(response, 'tasks'), ...rowsOf(response)][0]);
}

async function latestArchive(server: TargetServer, remoteSessionId: string): Promise<DiffLocation> {
  const look = (path: string): Promise<ServerResult> => server.lookWithTimeout(path);
  const { archives } = await listArchives(look, OWN_SESSIONS_URI + remoteSessionId, MAX_HISTORY_ENTRIES);
  const latest = archives[0];
  if (!latest) return {};
  return { archiveUri: latest.uri, memoryDiffUri: memoryDiffUriOf(latest.uri), remoteSessionId };
}

async function readArchived(
  server: TargetServer,
  archiveUri: string | undefined,
): Promise<CommitDiffEntry['messages']> {
  const get = (path: string) => server.lookWithTimeout(path);
  return archiveUri ? readMessages({ get }, archiveUri).catch(() => undefined) : undefined;
}

/** Returns only the fields that the task has, so that merging doesn't overwrite known values. */
function taskResult(task: unknown): DiffLocation {
  const { result } = fieldsOf(task);
  const fields = isRecord(result) ? result : fieldsOf(task);
  const archiveUri = textField(fields, 'archive_uri')?.trim();
  const memoryDiffUri = textField(fields, 'memory_diff_uri')?.trim();
  return { ...(archiveUri && { archiveUri }), ...(memoryDiffUri && { memoryDiffUri }) };
}
