import {
  type CommitMessage,
  findServerSession,
  RefusedReadError,
  type ServerSession,
  type StoredMessage,
} from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { SessionDetail } from '@shared/sessions';
import { deriveImportSessionId, deriveLiveSessionId } from '../ids/server-session-ids';
import { type HeldMessages, readHeldMessages } from '../server/held-messages';
import type { ServerSessions } from '../server/server-sessions';
import { buildSessionCommitMessages, countTurnsWithoutRoom } from './conversation-messages';
import { CLOCK_DOUBT_MS, pluginSessionIds } from './held-state';
import { missingTurns } from './missing-turns';
import { archiveNumberOf, standingOf } from './record-standing';
import { hasTimes, turnsToSend } from './sent-turns';
import type { SessionSyncRecord } from './sync-records';

export type CommitPlan =
  | {
      action: 'send';
      /** The session without a turn that is left to the plug-in. */
      covered: SessionDetail;
      /** Sessions of the plug-in whose messages wait for a commit. */
      waitingIds: string[];
      /**
       * The messages to send, and where. The oldest `cutCount` turns have no room. Undefined if only waiting
       * messages have to be committed.
       */
      own?: { sessionId?: string; exists: boolean; messages: CommitMessage[]; cutCount: number };
      /** The last commit, if the server still has it. */
      previous?: SessionSyncRecord;
    }
  /** The server has every turn already; only the record is missing. */
  | {
      action: 'link';
      covered: SessionDetail;
      remoteSessionId: string;
      archiveUri?: string;
      message: string;
      previous?: SessionSyncRecord;
    }
  /** All but the latest turn is there, which the plug-in will send. */
  | { action: 'leave'; message: string }
  | { action: 'refuse'; message: string };

export interface CommitSituation {
  detail: SessionDetail;
  record?: SessionSyncRecord;
  /** The server's sessions when the commit, or its batch, began. */
  listing: ServerSessions;
  /** True once the server has refused to create a session that the listing lacks. */
  isTaken: boolean;
  /** True when the machine's plug-ins write to this server. */
  matchesLocalHook: boolean;
  /** Sends everything again. */
  force: boolean;
  /** Sends again what the user has cancelled. */
  losesCancelled: boolean;
}

export const ALREADY_COMMITTED = '该会话已沉淀，已跳过';
const LEFT_TO_PLUGIN: CommitPlan = {
  action: 'leave',
  message: '最后一轮对话将由插件自动同步，暂无其他内容需要沉淀',
};

/** Compares a session with what the server holds of it, and decides what to send where. */
export async function planCommit(server: TargetServer, situation: CommitSituation): Promise<CommitPlan> {
  try {
    return await compare(server, situation);
  } catch (error) {
    // Whatever the server doesn't show may be there already.
    if (error instanceof RefusedReadError) return { action: 'refuse', message: notConnected(error.message) };
    throw error;
  }
}

export function notConnected(reason: string): string {
  return `请先连接有效的 Quorindale 服务后再沉淀（${reason}）`;
}

async function compare(server: TargetServer, situation: CommitSituation): Promise<CommitPlan> {
  const { detail, record, listing, isTaken, force, losesCancelled } = situation;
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
  const ownId = recordedId && sessions.has(recordedId) ? recordedId : importId;

  const isKnown = record !== undefined && standingOf(record, { ...listing, sessions }) === 'counts';
  const previous = isKnown ? record : undefined;
  // A record of a commit says exactly what was sent. One of a comparison doesn't say what else was there.
  const sent = previous?.taskId && !force ? previous : undefined;
  const turns = sent ? turnsToSend(sent, detail) : detail.turns;
  const since = hasTimes(detail) && turns[0] ? Date.parse(turns[0].startedAt) - CLOCK_DOUBT_MS : 0;
  // Messages may be dated by their turn, so an archive of old and new ones doesn't show that older archives are old.
  const isEnough = (archived: readonly StoredMessage[]) =>
    archived.length > 0 && archived.every(({ createdAt = Infinity }) => createdAt < since);
  const held = new Map<string, HeldMessages>();
  for (const [sessionId, session] of sessions) {
    // Messages that the plug-in has sent for its first commit aren't sent again, even if all others are.
    if (force && sessionId !== ownId && session.commitCount) continue;
    const isSent = sessionId === sent?.remoteSessionId;
    const afterArchive = force ? Infinity : isSent ? archiveNumberOf(sent) : 0;
    held.set(
      sessionId,
      await readHeldMessages(server, sessionId, session, { afterArchive, isEnough, losesCancelled }),
    );
  }

  const notHeld = missingTurns(turns, [...held.values()]);
  const lacksLatest = notHeld.at(-1)?.turnIndex === detail.turns.at(-1)!.turnIndex;
  const isLeft = lacksLatest && pluginIds.some((each) => sessions.has(each)) && isLeftToPlugin(situation);
  const covered = isLeft ? { ...detail, turns: detail.turns.slice(0, -1) } : detail;
  if (covered.turns.length === 0) return LEFT_TO_PLUGIN;
  const missing = isLeft ? notHeld.slice(0, -1) : notHeld;
  const messages = buildSessionCommitMessages(detail, missing);
  const isWaiting = (sessionId: string | undefined) =>
    sessionId !== undefined && Boolean(sessions.get(sessionId)?.messageCount);
  const waitingIds = pluginIds.filter(isWaiting);
  if (messages.length > 0 || isWaiting(ownId)) {
    const exists = ownId !== undefined && sessions.has(ownId);
    const cutCount = countTurnsWithoutRoom(detail, missing);
    const own = { sessionId: ownId, exists, messages, cutCount };
    return { action: 'send', covered, waitingIds, own, previous };
  }
  if (waitingIds.length > 0) return { action: 'send', covered, waitingIds, previous };
  return link(covered, sessions, held, { ownId, record, previous });
}

async function findSessions(server: TargetServer, ids: string[]): Promise<Map<string, ServerSession>> {
  const found = await Promise.all(ids.map(async (id) => [id, await findServerSession(server, id)] as const));
  return new Map(found.filter((entry): entry is [string, ServerSession] => entry[1] !== undefined));
}

/** A plug-in sends a turn when it ends. Sent from here as well, the turn would arrive twice. */
function isLeftToPlugin({ detail, matchesLocalHook, force }: CommitSituation): boolean {
  const lastActivity = detail.turns.at(-1)!.completedAt ?? detail.summary.updatedAt;
  return matchesLocalHook && !force && Date.now() - Date.parse(lastActivity) < CLOCK_DOUBT_MS;
}

function link(
  covered: SessionDetail,
  sessions: ReadonlyMap<string, ServerSession>,
  held: ReadonlyMap<string, HeldMessages>,
  { ownId, record, previous }: { ownId?: string; record?: SessionSyncRecord; previous?: SessionSyncRecord },
): CommitPlan {
  const committed = [...sessions.keys()].filter((id) => sessions.get(id)!.commitCount !== 0);
  const remoteSessionId = committed.find((id) => id === ownId) ?? committed[0];
  if (!remoteSessionId) return LEFT_TO_PLUGIN;
  const unrecorded =
    remoteSessionId === ownId
      ? '该会话已在服务端导入，已自动关联服务端会话'
      : '该会话已由插件同步并提交，已自动关联服务端会话';
  return {
    action: 'link',
    covered,
    remoteSessionId,
    archiveUri: held.get(remoteSessionId)?.archiveUri ?? previous?.archiveUri,
    message: record ? ALREADY_COMMITTED : unrecorded,
    previous,
  };
}

function defined(ids: readonly (string | undefined)[]): string[] {
  return [...new Set(ids)].filter((id) => id !== undefined);
}
