import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import type { FaultKind } from '@workspace-ui/client/fault';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import type { BotStreamEvent } from '../service/bot-service';

/** Reports one reply to the host's analytics and monitoring, if it has any. */
export class ReplyReport {
  readonly span: Span | undefined;
  readonly #timer = startOperationTimer();
  #hasContent = false;

  constructor(
    readonly analytics?: AnalyticsEmitter,
    monitoring?: MonitoringBinding,
  ) {
    this.span = monitoring && startSpan(regionBinding(monitoring, 'chat'), 'console-chat-reply', 'submit');
    analytics?.emit('halvet_bot_message_submit', () => ({ operation_id: this.#timer.operation_id }));
  }

  observe(event: BotStreamEvent): void {
    const contentKind = contentKindOf(event);
    if (this.#hasContent || !contentKind) return;
    this.#hasContent = true;
    this.analytics?.emit('halvet_bot_reply_start', this.#timer.finish);
    this.span?.emit('console_chat_first_content_ready', { contentKind });
  }

  complete(): void {
    this.analytics?.emit('halvet_bot_reply_success', this.#timer.finish);
    if (this.span?.finish())
      this.span.emit('console_chat_reply_complete', { firstContentObserved: this.#hasContent });
  }

  cancel(): void {
    this.analytics?.emit('halvet_bot_reply_cancel', this.#timer.finish);
    this.span?.finish('cancelled', 'user-cancel');
  }

  fail(error: unknown, kind: FaultKind): void {
    this.analytics?.emit('halvet_bot_reply_fail', () => ({
      ...this.#timer.finish(),
      error_kind: errorCategory(error),
    }));
    this.span?.fail('console_chat_reply_fail', error, kind);
  }
}

function contentKindOf(event: BotStreamEvent): string | undefined {
  if (event.type === 'tool') return 'tool';
  if (!('text' in event) || !event.text) return undefined;
  return event.type === 'reasoning' ? 'reasoning' : 'text';
}
