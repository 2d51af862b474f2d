import { createHash } from 'node:crypto';
import type { SessionDetail } from '@shared/sessions';

/** The part of a sync record that is compared with a session to see whether it is still current. */
export interface CommittedContent {
  turnCount: number;
  /** Missing in records of older versions. */
  contentSignature?: string;
}

/** Changes when a turn comes or goes, or when the length of a text or a turn's time does. */
export function computeSessionContentSignature({ turns }: Pick<SessionDetail, 'turns'>): string {
  const hash = createHash('sha1').update(String(turns.length));
  for (const turn of turns) {
    const lengths = `${turn.userPrompt.length}:${turn.assistantReply.length}`;
    hash.update(`|${turn.turnIndex}:${lengths}:${turn.completedAt ?? turn.startedAt ?? ''}`);
  }
  return hash.digest('hex').slice(0, 16);
}

/** Whether a record covers all of a session. */
export function isSessionSyncUpToDate(
  record: CommittedContent | undefined,
  detail: Pick<SessionDetail, 'turns'>,
): boolean {
  if (!record) return false;
  if (!record.contentSignature) return detail.turns.length <= record.turnCount;
  return (
    record.turnCount === detail.turns.length &&
    record.contentSignature === computeSessionContentSignature(detail)
  );
}
