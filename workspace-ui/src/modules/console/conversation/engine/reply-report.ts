import type { AnalyticsEmitter } from '@workspace-ui/analytics/analytics-emitter';
import { errorCategory, startOperationTimer } from '@workspace-ui/analytics/user-operation';
import type { FaultKind } from '@workspace-ui/client/fault';
import { type MonitoringBinding, regionBinding, type Span, startSpan } from '@workspace-ui/monitoring/span';
import type { BotStreamEvent } from '../../options/bot-service';

export const REPLY_STAGE = 'console-chat-reply';

/** Reports one reply to the host's analytics and monitoring, if it has any. */
export class ReplyReport {
  readonly span: Span | undefined;
  readonly #timer = startOperationTimer();
  #hasContent = false;
  #hasFailedInView = false;

  constructor(
    readonly analytics?: AnalyticsEmitter,
    monitoring?: MonitoringBinding,
  ) {
    this.span = monitoring && startReplySpan(monitoring);
    analytics?.emit('halvet_bot_message_submit', () => ({ operation_id: this.#timer.operation_id }));
  }

  observe(event: BotStreamEvent): void {
    const contentKind = contentKindOf(event);
    if (this.#hasContent || !contentKind) return;
    this.#hasContent = true;
    this.analytics?.emit('halvet_bot_reply_start', this.#timer.finish);
    this.span?.emit('console_chat_first_content_ready', { contentKind });
  }

  /** Times a step of drawing the reply. If it throws, the reply's failure is the renderer's. */
  measure(stage: 'normalize-response' | 'view-commit', work: () => void): void {
    const step = this.span?.valid ? this.span.child(stage) : undefined;
    try {
      work();
      step?.finish();
    } catch (error) {
      this.#hasFailedInView = true;
      step?.finish('failed');
      throw error;
    }
  }

  complete(): void {
    this.analytics?.emit('halvet_bot_reply_success', this.#timer.finish);
    if (this.span?.finish())
      this.span.emit('console_chat_reply_complete', { firstContentObserved: this.#hasContent });
  }

  cancel(reason: 'user-cancel' | 'interrupted'): void {
    this.analytics?.emit('halvet_bot_reply_cancel', this.#timer.finish);
    this.span?.finish('cancelled', reason);
  }

  fail(error: unknown, kind: FaultKind): void {
    this.analytics?.emit('halvet_bot_reply_fail', () => ({
      ...this.#timer.finish(),
      error_kind: errorCategory(error),
    }));
    this.span?.fail('console_chat_reply_fail', error, this.#hasFailedInView ? 'renderer' : kind);
  }
}

/** A reply starts a trace of its own, linked to the spans that drew the input. */
function startReplySpan(monitoring: MonitoringBinding): Span | undefined {
  const span = startSpan(regionBinding(monitoring, 'chat', { parent: null }), REPLY_STAGE, 'submit');
  for (const input of monitoring.related ?? []) if (input.available) span?.link(input, 'render-input');
  return span;
}

function contentKindOf(event: BotStreamEvent): string | undefined {
  if (event.type === 'tool') return 'tool';
  if (!('text' in event) || !event.text) return undefined;
  return event.type === 'reasoning' ? 'reasoning' : 'text';
}
