import { findServerSession, type ServerSession } from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { deriveImportSessionId, deriveLiveSessionId } from '../ids/server-session-ids';
import { type HeldMessages, readHeldMessages } from '../server/held-messages';
import type { ServerSessions } from '../server/server-sessions';
import { pluginSessionIds } from './held-state';
import { findHeldTurns } from './held-turns';
import { keyHider, messagesWithoutKeys, turnsWithoutKeys } from './hidden-keys';
import type { ComparedSession } from './missing-turns';
import { archiveNumberOf, standingOf } from './record-standing';
import { ALL_OPEN, isOfPart, type OpenPart, openPartOf } from './sent-turns';
import type { SessionSyncRecord } from './sync-records';

export interface CommitSituation {
  /** As it is shown, without the middle of a long log. */
  detail: SessionDetail;
  /** Reads more of a long log: back to the turn that began at this time, or to the start. */
  readFurther?(backTo: string): Promise<SessionDetail | null>;
  record?: SessionSyncRecord;
  /** The API keys that must not be sent with a text. */
  knownKeys: readonly string[];
  /** The server's sessions when the commit, or its batch, began. */
  listing: ServerSessions;
  /** True once the server has refused to create a session that the listing lacks. */
  isTaken: boolean;
  /** True when the machine's plug-ins write to this server. */
  matchesLocalHook: boolean;
  /** How far the machine's clock is behind ours, in milliseconds. */
  machineClockLag?: number;
  /** Sends everything again. */
  force: boolean;
  /** Sends again what the user has cancelled. */
  losesCancelled: boolean;
}

/** The server sessions that may have something of a local one. */
interface ServerCopies {
  sessions: ReadonlyMap<string, ServerSession>;
  /** Those that only the agent's plug-in writes to. The server needn't have them all. */
  pluginIds: string[];
  /** The one that this client writes to, whether or not it exists. */
  ownId?: string;
  /** The record, while the server still has all that it names. */
  previous?: SessionSyncRecord;
}

export type HeldSession = HeldMessages & ComparedSession;

/** A session beside what the server has of it. */
export interface ServerComparison extends ServerCopies {
  /** The session with its open part, as far as that can be read. */
  detail: SessionDetail;
  /** Its turns as they are compared and sent, without API keys. */
  turns: SessionTurn[];
  open: OpenPart;
  /** For each server session, the number of the archive after which it was read. */
  seen: Record<string, number>;
  held: ReadonlyMap<string, HeldSession>;
}

/** Returns undefined if the log can't be read now. Throws a `RefusedReadError` unless the server shows everything. */
export async function compareWithServer(
  server: TargetServer,
  situation: CommitSituation,
): Promise<ServerComparison | undefined> {
  const { record, force, losesCancelled } = situation;
  const copies = await findCopies(server, situation);
  const { sessions, ownId, previous } = copies;
  const seenBefore = previous && !force ? seenBy(previous) : undefined;
  const exact = seenBefore && previous;
  const detail = await readOpenPart(situation, exact);
  if (!detail) return undefined;

  const hideKeys = keyHider(situation.knownKeys, detail.turns);
  const turns = turnsWithoutKeys(detail.turns, hideKeys);
  const part = exact && openPartOf(exact, detail);
  const open = part ? { ...part, reply: hideKeys(part.reply) } : ALL_OPEN;
  const seen = part ? seenBefore! : {};
  const isOfOtherLog = record !== undefined && isOfPart(record, detail);
  const held = new Map<string, HeldSession>();
  for (const [sessionId, session] of sessions) {
    const isOwn = sessionId === ownId;
    // Messages that the plug-in has sent for its first commit aren't sent again, even if all others are.
    if (force && !isOwn && session.commitCount) continue;
    const afterArchive = force ? Infinity : (seen[sessionId] ?? 0);
    const read = await readHeldMessages(server, sessionId, session, { afterArchive, losesCancelled });
    const messages = messagesWithoutKeys(read.messages, hideKeys);
    const lost = messagesWithoutKeys(read.lost, hideKeys);
    const found = findHeldTurns(turns, messages, open.index);
    const isOtherLogsOwn = isOwn && isOfOtherLog;
    held.set(sessionId, { ...read, messages, lost, ...found, isOwn, isOfOtherLog: isOtherLogsOwn });
  }
  return { ...copies, detail, turns, open, seen, held };
}

async function findCopies(
  server: TargetServer,
  { detail, record, listing, isTaken }: CommitSituation,
): Promise<ServerCopies> {
  const { agentId, id } = detail.summary;
  const importId = deriveImportSessionId(agentId, id);
  const pluginIds = defined([deriveLiveSessionId(agentId, id), ...pluginSessionIds(detail, listing)]);
  const recordedId =
    record && !pluginIds.includes(record.remoteSessionId) ? record.remoteSessionId : undefined;
  // Creating a session tells as well as a look whether someone has created it since the listing.
  const isListed = isTaken || listing.sessions.has(importId ?? '');
  const sessions = await findSessions(
    server,
    defined([recordedId, isListed ? importId : undefined, ...pluginIds]),
  );
  return {
    sessions,
    pluginIds,
    ownId: recordedId && sessions.has(recordedId) ? recordedId : importId,
    previous: record && standingOf(record, { ...listing, sessions }) === 'counts' ? record : undefined,
  };
}

async function findSessions(server: TargetServer, ids: string[]): Promise<Map<string, ServerSession>> {
  const found = await Promise.all(ids.map(async (id) => [id, await findServerSession(server, id)] as const));
  return new Map(found.filter((entry): entry is [string, ServerSession] => entry[1] !== undefined));
}

/** Returns undefined for the records of older versions that don't tell what the server had besides. */
function seenBy(record: SessionSyncRecord): Record<string, number> | undefined {
  const { seen, taskId, remoteSessionId } = record;
  return seen ?? (taskId ? { [remoteSessionId]: archiveNumberOf(record) } : undefined);
}

/** Reads a long log again if turns that were never sent may be in the part that was left out. */
async function readOpenPart(
  { detail, readFurther }: CommitSituation,
  record: SessionSyncRecord | undefined,
): Promise<SessionDetail | null> {
  const lastGap = detail.gaps?.at(-1);
  if (lastGap === undefined || !readFurther) return detail;
  const open = record && openPartOf(record, detail);
  return open && open.index > lastGap ? detail : readFurther(record?.lastTurn?.startedAt ?? '');
}

function defined(ids: readonly (string | undefined)[]): string[] {
  return [...new Set(ids)].filter((id) => id !== undefined);
}
