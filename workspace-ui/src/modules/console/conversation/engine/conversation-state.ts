import type { HalvetBotMessage, StreamingTurn } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { MemoryCommitResult } from '../../options/bot-service';

export interface ConversationState {
  /** Absent until the first message has created the session. */
  sessionId?: string;
  messages: readonly HalvetBotMessage[];
  streaming?: StreamingTurn;
  status: 'idle' | 'loading' | 'streaming' | 'error';
  /** A message that steers the running reply is on its way. */
  isSubmitting: boolean;
  error?: Error;
  persistenceError?: Error;
  /** The messages that the server refused to save. */
  refusedIds?: ReadonlySet<string>;
  /** Whether the last turn ran to its end. Absent until a turn has run here, as after a history load. */
  responseComplete?: boolean;
  restoredResponseComplete?: boolean;
  /** A new object for each history load. */
  historyKey?: object;
  /** The automatic commit of the current state. It has no result while its request is in flight. */
  memoryCommit?: { result?: MemoryCommitResult };
}

export type StatePatch = Partial<ConversationState>;

/** Lists the absent fields too, so that it clears them when applied as a patch. */
export function initialConversationState(sessionId: string | undefined, loads: boolean): ConversationState {
  return {
    sessionId,
    messages: [],
    streaming: undefined,
    status: loads && sessionId ? 'loading' : 'idle',
    isSubmitting: false,
    error: undefined,
    persistenceError: undefined,
    responseComplete: undefined,
    restoredResponseComplete: undefined,
  };
}
