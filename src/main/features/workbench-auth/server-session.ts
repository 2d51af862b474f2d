import { isNotFound, type ServerResult } from '@main/shared/server-result';
import { fieldsOf, isRecord, textField } from '@shared/untyped-input';
import { type TargetServer, withQuery } from './target-server';

export interface CommitMessage {
  content: string;
  role: 'user' | 'assistant';
}

/** The server's state for one session. */
export interface ServerSessionProbe {
  exists: boolean;
  /** The number of archives. Undefined when the server doesn't report it. */
  commitCount?: number;
  /** Messages that no commit has archived yet. */
  messageCount?: number;
  uri?: string;
  /** The HTTP status of a failed probe, which leaves it unknown whether the session exists. */
  errorStatus?: number;
}

export interface CommitResponseMeta {
  taskId?: string;
  archiveUri?: string;
  memoryDiffUri?: string;
}

type Refused = { ok: false; reason: string };

const BATCH_MESSAGE_LIMIT = 100;

export function sessionPath(sessionId: string): string {
  return `/api/v1/sessions/${encodeURIComponent(sessionId)}`;
}

export function readSessionProbe(response: ServerResult): ServerSessionProbe {
  if (!response.ok) return { exists: false, errorStatus: isNotFound(response) ? undefined : response.status };
  const session = fieldsOf(response.result);
  return {
    exists: true,
    commitCount: countIn(session.commit_count),
    messageCount: countIn(session.message_count),
    uri: textField(session, 'uri'),
  };
}

export async function probeServerSession(
  server: TargetServer,
  sessionId: string,
): Promise<ServerSessionProbe> {
  return readSessionProbe(await server.get(sessionPath(sessionId)));
}

/** Without an id the server chooses one; `sessionId` is empty if it doesn't report it. */
export async function createServerSession(
  server: TargetServer,
  sessionId?: string,
): Promise<{ ok: true; sessionId: string } | (Refused & { alreadyExists: boolean })> {
  const response = await server.post('/api/v1/sessions', { auto_commit_policy: null, session_id: sessionId });
  if (!response.ok) {
    return { ok: false, reason: refusalReason(response), alreadyExists: isAlreadyExistsResponse(response) };
  }
  return { ok: true, sessionId: textField(fieldsOf(response.result), 'session_id') || (sessionId ?? '') };
}

function isAlreadyExistsResponse(response: ServerResult): boolean {
  return !response.ok && (response.status === 409 || response.code === 'ALREADY_EXISTS');
}

export async function appendMessagesToSession(
  server: TargetServer,
  sessionId: string,
  messages: readonly CommitMessage[],
): Promise<{ ok: true } | Refused> {
  const path = `${sessionPath(sessionId)}/messages`;
  for (let start = 0; start < messages.length; start += BATCH_MESSAGE_LIMIT) {
    const batch = messages.slice(start, start + BATCH_MESSAGE_LIMIT);
    const response = await server.post(`${path}/batch`, { messages: batch });
    if (response.ok) continue;
    // Older servers take single messages only.
    if (start === 0 && (response.status === 404 || response.status === 405)) {
      return appendOneByOne(server, path, messages);
    }
    return { ok: false, reason: refusalReason(response) };
  }
  return { ok: true };
}

/** Reads a session's uncommitted messages, or all messages of an archive. Returns undefined on failure. */
export async function readMessages(
  server: TargetServer,
  directoryUri: string,
): Promise<CommitMessage[] | undefined> {
  const query = { uri: `${directoryUri}/messages.jsonl`, offset: 0, limit: -1, raw: 'true' };
  const response = await server.look(withQuery('/api/v1/content/read', query));
  if (!response.ok || typeof response.result !== 'string') return undefined;
  try {
    const lines = response.result.split('\n').filter((line) => line.trim());
    return lines.map((line) => readStoredMessage(JSON.parse(line)));
  } catch {
    return undefined;
  }
}

export async function commitServerSession(
  server: TargetServer,
  sessionId: string,
): Promise<{ ok: true; meta: CommitResponseMeta } | Refused> {
  const response = await server.post(`${sessionPath(sessionId)}/commit`, { keep_recent_count: 0 });
  return response.ok
    ? { ok: true, meta: parseCommitResponseMeta(response.result) }
    : { ok: false, reason: refusalReason(response) };
}

function parseCommitResponseMeta(result: unknown): CommitResponseMeta {
  const fields = fieldsOf(result);
  const named = (name: string) => textField(fields, name)?.trim() || undefined;
  return {
    taskId: named('task_id'),
    archiveUri: named('archive_uri'),
    memoryDiffUri: named('memory_diff_uri'),
  };
}

async function appendOneByOne(
  server: TargetServer,
  path: string,
  messages: readonly CommitMessage[],
): Promise<{ ok: true } | Refused> {
  for (const { content, role } of messages) {
    const response = await server.post(path, { content, role });
    if (!response.ok) return { ok: false, reason: refusalReason(response) };
  }
  return { ok: true };
}

/** A refusal may have a success status, in which case only its message gives the reason. */
export function refusalReason(response: Extract<ServerResult, { ok: false }>): string {
  const isSuccessStatus = response.status >= 200 && response.status <= 299;
  return isSuccessStatus ? response.message || response.code : `HTTP ${response.status}`;
}

function readStoredMessage(stored: unknown): CommitMessage {
  const { role, content, parts } = fieldsOf(stored);
  const texts = Array.isArray(parts) ? parts.filter(isRecord).map((part) => textField(part, 'text')) : [];
  return {
    role: role === 'user' ? 'user' : 'assistant',
    content: typeof content === 'string' ? content : texts.filter((text) => text !== undefined).join('\n'),
  };
}

function countIn(value: unknown): number | undefined {
  const isNumeric = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '');
  return isNumeric && Number.isFinite(Number(value)) ? Number(value) : undefined;
}
