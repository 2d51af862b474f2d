import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { MonitoringBinding, Span } from '@workspace-ui/monitoring/span';
import type { ChatInput, HalvetBotService } from '../../options/bot-service';
import type { ConversationState, StatePatch } from './conversation-state';

/** How long Stop waits for the server. */
export const STOP_WAIT_MS = 3000;

/** How long a running reply waits until the server has taken a further message. */
export const STEER_WAIT_MS = 10_000;

/** The store's interface for the one request that may run at a time: a turn or a history load. */
export interface ChatContext {
  service: HalvetBotService;
  analytics?: AnalyticsEmitter;
  monitoring?: MonitoringBinding;
  signal: AbortSignal;
  /** Outlives a stop and a change of session, like the saves. */
  storeSignal: AbortSignal;
  /** The inputs that failed before the server confirmed them. */
  undelivered: ChatInput[];
  /** False once the store has stopped or moved to another session. */
  isCurrent(): boolean;
  getState(): ConversationState;
  /** Does nothing unless the request is current. `span` is recorded as the producer of the new messages. */
  update(patch: StatePatch, span?: Span): void;
  /** Tells the server to stop a reply that nobody follows any more. */
  interruptUnheard(): unknown;
  /** Stores the messages of a running turn in the page, which may close before the turn ends. */
  keep(sessionId: string, unfinished: readonly HalvetBotMessage[]): void;
  /** `conversation` holds all messages up to these. */
  save(
    sessionId: string,
    messages: readonly HalvetBotMessage[],
    conversation: readonly HalvetBotMessage[],
  ): void;
}
