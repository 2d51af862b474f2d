import { textFor } from '@desktop-kit/services/interface-language';
import type { TargetRecords } from '@main/shared/target-records';
import type { HeldState } from '@shared/held-state';
import { extractArchiveOrderKey } from '../server/archives';
import type { ServerView } from '../server/known-sessions';
import type { LostCommit, ServerSessions } from '../server/server-sessions';

/** The part of a sync record that names the commit on the server. */
export interface RecordedCommit {
  /** The server session that received the commit. Records of memory files call it `sessionId`. */
  remoteSessionId?: string;
  sessionId?: string;
  archiveUri?: string;
  taskId?: string;
  /** Stored once it is known, because the server forgets its tasks. */
  outcome?: LostCommit['outcome'];
}

/**
 * Whether the server still has a recorded commit ("counts") or has lost it, or never extracted memories from it.
 */
export type RecordStanding = 'counts' | 'lost' | LostCommit['outcome'];

export function standingOf(record: RecordedCommit, listing: ServerSessions): RecordStanding {
  const outcome = record.outcome ?? lostCommitOf(record, listing)?.outcome;
  if (outcome) return outcome;
  const session = listing.sessions.get(serverIdOf(record));
  return session && (session.commitCount ?? Infinity) >= archiveNumberOf(record) ? 'counts' : 'lost';
}

/** A record that names no archive stands for the first one. */
export function archiveNumberOf({ archiveUri }: Pick<RecordedCommit, 'archiveUri'>): number {
  return Math.max(1, extractArchiveOrderKey(archiveUri ?? ''));
}

/** The state of everything while the server has never listed its sessions. */
export function unknownState({ failure }: ServerView): HeldState {
  const reason = failure ?? textFor('服务器尚未答复', "The server hasn't responded yet");
  return { state: 'unknown', reason };
}

/** Reads a target's records, and stores in them which commits have failed or were cancelled since. */
export async function readWithOutcomes<Sent extends RecordedCommit>(
  stored: TargetRecords<Sent>,
  targetKey: string,
  { listing }: ServerView,
): Promise<Record<string, Sent>> {
  const endedIn = (records: Record<string, Sent>) =>
    Object.fromEntries(
      Object.entries(records).flatMap(([id, record]): [string, Sent][] => {
        const outcome = record.outcome || !listing ? undefined : lostCommitOf(record, listing)?.outcome;
        return outcome ? [[id, { ...record, outcome }]] : [];
      }),
    );
  const records = await stored.read(targetKey);
  return Object.keys(endedIn(records)).length > 0 ? stored.change(targetKey, endedIn) : records;
}

const serverIdOf = ({ remoteSessionId, sessionId }: RecordedCommit) => remoteSessionId ?? sessionId ?? '';

function lostCommitOf(record: RecordedCommit, { lostCommits }: ServerSessions): LostCommit | undefined {
  return lostCommits
    .get(serverIdOf(record))
    ?.find(({ taskId, archive }) =>
      record.taskId ? taskId === record.taskId : archive === archiveNumberOf(record),
    );
}
