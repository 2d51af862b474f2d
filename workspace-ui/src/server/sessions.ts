import { parseJson } from '@shared/untyped-input';
import { isPlainObject, type PlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { ApiPathBuilders, ApiPaths } from '@workspace-ui/client/api-paths';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import { readText } from './content';
import { get, post, remove } from './requests';
import { filledText, requireList, requireRecord } from './response-fields';

export interface SessionSummary {
  id: string;
  updatedAt?: string;
}

export interface SessionRecord {
  /** The session's directory. */
  uri?: string;
  /** Each commit moves the live messages into a new archive. */
  archiveCount: number;
  /** There are no live messages. */
  isEmpty: boolean;
}

interface SessionCommit {
  /** "accepted", or "skipped" when the session has no new messages. */
  status?: string;
  taskId?: string;
  reason?: string;
}

/** One line of a session's messages.jsonl. */
export type StoredMessage = PlainObject & { id: string };

export const archiveName = (number: number): string => `archive_${String(number).padStart(3, '0')}`;

export async function createSession(client: KxClient, options?: RequestOptions): Promise<SessionSummary> {
  const [session] = parseSummary(await post(client, ApiPaths.sessions, {}, options));
  if (!session) throw new Error('Invalid session response');
  return session;
}

/** Lists all sessions, the latest first. */
export async function listSessions(client: KxClient, options?: RequestOptions): Promise<SessionSummary[]> {
  const rows = requireList(await get(client, ApiPaths.sessions, {}, options), 'list of sessions');
  return rows.flatMap(parseSummary).sort((a, b) => (b.updatedAt ?? '').localeCompare(a.updatedAt ?? ''));
}

export async function readSession(
  client: KxClient,
  id: string,
  options?: RequestOptions,
): Promise<SessionRecord> {
  const record = recordOrEmpty(await get(client, ApiPathBuilders.session(id), {}, options));
  return {
    uri: textOrNothing(record.uri)?.replace(/\/+$/, ''),
    archiveCount: Number(record.commit_count) || 0,
    isEmpty: record.message_count === 0,
  };
}

export async function renameSession(
  client: KxClient,
  id: string,
  title: string,
  options?: RequestOptions,
): Promise<void> {
  await client.request({ method: 'PATCH', path: ApiPathBuilders.session(id), body: { title }, options });
}

export function removeSession(client: KxClient, id: string, options?: RequestOptions): Promise<void> {
  return remove(client, ApiPathBuilders.session(id), {}, () => readSession(client, id, options), options);
}

export async function addSessionMessage(
  client: KxClient,
  id: string,
  message: object,
  options?: RequestOptions,
): Promise<void> {
  await post(client, ApiPathBuilders.sessionMessages(id), message, options);
}

/**
 * Reads the messages in a session's directory or in one of its archives. Returns undefined if there is no such
 * file, and in place of each damaged line. A message without an id is named after its file and line, which stay
 * the same on the next read.
 */
export async function readSessionMessages(
  client: KxClient,
  directoryUri: string,
  options?: RequestOptions,
): Promise<(StoredMessage | undefined)[] | undefined> {
  const uri = `${directoryUri}/messages.jsonl`;
  const text = await readText(client, uri, { raw: true }, options).catch(undefinedIfMissing);
  return text?.split('\n').flatMap((line, index) => {
    if (!line.trim()) return [];
    const record = parseJson(line);
    return isPlainObject(record)
      ? { ...record, id: String(record.id ?? '') || `${uri}:${index + 1}` }
      : [undefined];
  });
}

/** Returns how the extraction of an archive's memories has ended, if the server knows. */
export async function readArchiveStatus(
  client: KxClient,
  id: string,
  archive: string,
  options?: RequestOptions,
): Promise<string | undefined> {
  const answer = await get(client, ApiPathBuilders.sessionArchive(id, archive), {}, options);
  return textOrNothing(recordOrEmpty(answer).status);
}

/** Archives a session's messages and has the server extract memories from them, in a task. */
export async function commitSession(
  client: KxClient,
  sessionId: string,
  { keepRecentCount }: { keepRecentCount?: number } = {},
  options?: RequestOptions,
): Promise<SessionCommit> {
  const body = { keep_recent_count: keepRecentCount };
  const answer = await post(client, ApiPathBuilders.sessionCommit(sessionId), body, options);
  const { status, task_id, reason } = requireRecord(answer, 'confirmation');
  return { status: filledText(status), taskId: filledText(task_id), reason: filledText(reason) };
}

function parseSummary(row: unknown): SessionSummary[] {
  const { session_id: id, updated_at, mod_time } = recordOrEmpty(row);
  if (typeof id !== 'string' || !id) return [];
  return [{ id, updatedAt: textOrNothing(updated_at) ?? textOrNothing(mod_time) }];
}

function undefinedIfMissing(error: unknown): undefined {
  if (!isMissingResourceError(error)) throw error;
}
