import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { MonitoringBinding } from '@workspace-ui/monitoring/span';
import type { ChatInput, HalvetBotService } from '../service/bot-service';
import type { ConversationState, StatePatch } from './conversation-state';

/** What the store lends to the one request that may run at a time: a turn or a history load. */
export interface ChatContext {
  service: HalvetBotService;
  analytics?: AnalyticsEmitter;
  monitoring?: MonitoringBinding;
  signal: AbortSignal;
  /** The inputs that failed before the server confirmed them. */
  undelivered: ChatInput[];
  /** False once the store has stopped or moved to another session. */
  isCurrent(): boolean;
  getState(): ConversationState;
  /** Does nothing unless the request is current. */
  update(patch: StatePatch): void;
  save(sessionId: string, messages: readonly HalvetBotMessage[]): void;
}
