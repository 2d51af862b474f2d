/*
 * Names the point a conversation has reached, so that windows and restarts can agree on which
 * state was committed. JSON encoding keeps different pairs of session and checkpoint from sharing
 * a key.
 */
import type { ConversationState } from '../engine/conversation-state';

/** One state of one session. It is committed at most once. */
export interface MemoryCommitCheckpoint {
  id: string;
  checkpoint: string;
}

export const batchKey = ({ id, checkpoint }: MemoryCommitCheckpoint): string =>
  JSON.stringify([id, checkpoint]);

export function conversationCheckpoint({
  sessionId: id,
  messages,
  streaming,
}: ConversationState): MemoryCommitCheckpoint | undefined {
  if (!id) return undefined;
  const named = (...name: string[]) => ({ id, checkpoint: JSON.stringify(name) });
  // With three messages, a stream at index 3 is the newest entry, but one at index 1 is not.
  const isStreamingLast = (streaming?.insertIndex ?? messages.length) >= messages.length;
  if (streaming?.sourceEventId && isStreamingLast) return named('event', streaming.sourceEventId);
  const last = messages.findLast(({ role, clientError }) => role !== 'system' && !clientError);
  if (last?.sourceEventId) return named('event', last.sourceEventId);
  return last && named(last.turnId ?? last.id, last.role, last.createdAt ?? last.id);
}
