import { type CommitMessage, RefusedReadError } from '@main/features/workbench-auth/server-session';
import type { TargetServer } from '@main/features/workbench-auth/target-server';
import type { LeftOutTurns } from '@shared/held-state';
import type { SessionDetail, SessionTurn } from '@shared/sessions';
import { computeSessionContentSignature } from '../ids/content-signature';
import { liveSessionPrefix } from '../ids/server-session-ids';
import { buildSessionCommitMessages, countTurnsWithoutRoom } from './conversation-messages';
import { CLOCK_DOUBT_MS } from './held-state';
import { findMissingTurns, type MissingTurns } from './missing-turns';
import { newestSent } from './sent-turns';
import {
  type CommitSituation,
  compareWithServer,
  type HeldSession,
  type ServerComparison,
} from './server-comparison';
import type { SessionSyncRecord } from './sync-records';

/** What the record says after the commit. */
type Coverage = Pick<
  SessionSyncRecord,
  'contentSignature' | 'lastTurn' | 'turnCount' | 'seen' | 'madeUp' | 'leftOut'
>;

export type CommitPlan =
  | {
      action: 'send';
      coverage: Coverage;
      /** Sessions of the plug-in whose messages wait for a commit. */
      waitingIds: string[];
      /**
       * The messages to send, and where. The oldest `cutCount` turns have no room. Undefined if only waiting
       * messages have to be committed.
       */
      own?: { sessionId?: string; exists: boolean; messages: CommitMessage[]; cutCount: number };
    }
  /** The server has every turn already; only the record is missing. */
  | { action: 'link'; coverage: Coverage; remoteSessionId: string; archiveUri?: string; message: string }
  /** The server lacks only what the plug-in will send. */
  | { action: 'leave'; message: string }
  | { action: 'refuse'; message: string };

export const ALREADY_COMMITTED = '该会话已沉淀，已跳过';
const LEFT_TO_PLUGIN: CommitPlan = {
  action: 'leave',
  message: '最后一轮对话将由插件自动同步，暂无其他内容需要沉淀',
};

const UNREADABLE: CommitPlan = { action: 'refuse', message: '暂时无法完整读取该会话的记录，请稍后重试' };

/** Compares a session with what the server holds of it, and decides what to send where. */
export async function planCommit(server: TargetServer, situation: CommitSituation): Promise<CommitPlan> {
  try {
    const comparison = await compareWithServer(server, situation);
    return comparison ? decide(situation, comparison) : UNREADABLE;
  } catch (error) {
    // Whatever the server doesn't show may be there already.
    if (error instanceof RefusedReadError) return { action: 'refuse', message: notConnected(error.message) };
    throw error;
  }
}

export function notConnected(reason: string): string {
  return `请先连接有效的 Quorindale 服务后再沉淀（${reason}）`;
}

function decide(situation: CommitSituation, comparison: ServerComparison): CommitPlan {
  const { detail, turns, held, open } = comparison;
  const found = findMissingTurns(turns, [...held.values()], open);
  const isLeft = (turn: SessionTurn) => isRecent(turn, detail, situation.machineClockLag);
  const left = isPluginActive(situation, comparison) ? found.missing.findIndex(isLeft) : -1;
  if (left < 0) return planFor(situation, comparison, found, detail);
  const end = detail.turns.findIndex(({ turnIndex }) => turnIndex === found.missing[left]!.turnIndex);
  if (end === 0) return LEFT_TO_PLUGIN;
  const covered = { ...detail, turns: detail.turns.slice(0, end) };
  return planFor(situation, comparison, { ...found, missing: found.missing.slice(0, left) }, covered);
}

function isPluginActive(
  { detail, listing, matchesLocalHook, force }: CommitSituation,
  { sessions, pluginIds }: ServerComparison,
): boolean {
  if (!matchesLocalHook || force) return false;
  const prefix = liveSessionPrefix(detail.summary.agentId);
  const isOfPlugin = (id: string) => prefix !== '' && id.startsWith(prefix);
  return pluginIds.some((id) => sessions.has(id)) || [...listing.sessions.keys()].some(isOfPlugin);
}

/** A plug-in sends a turn when it ends. Sent from here as well, the turn would arrive twice. */
function isRecent(
  { turnIndex, completedAt, startedAt }: SessionTurn,
  { summary, turns }: SessionDetail,
  machineClockLag = 0,
): boolean {
  const isLatest = turnIndex === turns.at(-1)!.turnIndex;
  const writtenAt = isLatest ? summary.updatedAt : (completedAt ?? startedAt);
  return Math.abs(Date.now() - machineClockLag - Date.parse(writtenAt)) < CLOCK_DOUBT_MS;
}

/** `covered` is the part of the session that the server has once the missing turns are sent. */
function planFor(
  { record, listing, force }: CommitSituation,
  comparison: ServerComparison,
  { missing, leftOutCount }: MissingTurns,
  covered: SessionDetail,
): CommitPlan {
  const { detail, sessions, pluginIds, ownId, previous, seen, held } = comparison;
  const cutCount = countTurnsWithoutRoom(detail, missing);
  const lostCommits = [...sessions.keys()].flatMap((id) => listing.lostCommits.get(id) ?? []);
  const coverage = {
    contentSignature: computeSessionContentSignature(covered),
    ...newestSent(covered, previous),
    seen: Object.fromEntries(
      [...held].map(([id, each]) => [id, archiveBefore(covered.turns.length, each) ?? seen[id] ?? 0]),
    ),
    madeUp: lostCommits.map(({ taskId }) => taskId),
    leftOut: force && previous ? previous.leftOut : leftOutAfter(comparison, leftOutCount, cutCount),
  };

  // A reply on its own continues the last turn on the server.
  const inOrder = missing.toSorted((a, b) => Number(a.userPrompt !== '') - Number(b.userPrompt !== ''));
  const messages = buildSessionCommitMessages(detail, inOrder);
  const isWaiting = (id: string | undefined) => id !== undefined && Boolean(sessions.get(id)?.messageCount);
  const waitingIds = pluginIds.filter(isWaiting);
  if (messages.length > 0 || isWaiting(ownId)) {
    const own = { sessionId: ownId, exists: sessions.has(ownId ?? ''), messages, cutCount };
    return { action: 'send', coverage, waitingIds, own };
  }
  if (waitingIds.length > 0) return { action: 'send', coverage, waitingIds };

  const committed = [...sessions.keys()].filter((id) => sessions.get(id)!.commitCount !== 0);
  const remoteSessionId = committed.find((id) => id === ownId) ?? committed[0];
  if (!remoteSessionId) return LEFT_TO_PLUGIN;
  const archiveUri = held.get(remoteSessionId)?.archiveUri ?? previous?.archiveUri;
  const unrecorded =
    remoteSessionId === ownId
      ? '该会话已在服务端导入，已自动关联服务端会话'
      : '该会话已由插件同步并提交，已自动关联服务端会话';
  const message = record ? ALREADY_COMMITTED : unrecorded;
  return { action: 'link', coverage, remoteSessionId, archiveUri, message };
}

/**
 * Returns the number of the archive before the one with the last covered turn. So the next comparison reads again what
 * follows this turn: a copy of the session that is ahead may have sent it.
 */
function archiveBefore(turnCount: number, { found }: HeldSession): number | undefined {
  const last = [...found.keys()].findLast((index) => index < turnCount);
  const archive = last !== undefined && found.get(last)!.archive;
  return archive ? archive - 1 : undefined;
}

/** Adds up the turns that were never sent. */
function leftOutAfter(
  { detail, sessions, ownId, open, previous }: ServerComparison,
  leftOutCount: number,
  cutCount: number,
): LeftOutTurns | undefined {
  const before = previous?.leftOut ?? { count: leftOutCount, isMinimum: false };
  const hasGap = open.index <= (detail.gaps?.at(-1) ?? -1);
  // Without a record, the server may have what stands in the gap.
  const isGapUnsent = hasGap && (previous !== undefined || !sessions.has(ownId ?? ''));
  const count = before.count + cutCount;
  const isMinimum = before.isMinimum || isGapUnsent;
  return count > 0 || isMinimum ? { count, isMinimum } : undefined;
}
