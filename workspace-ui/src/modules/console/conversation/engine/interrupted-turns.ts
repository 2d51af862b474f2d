import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';

/** Remembers the turns that were cut off in this window, because not every server stores the mark. */
export class InterruptedTurns {
  readonly #turnIds = new Set<string>();

  remember(messages: readonly HalvetBotMessage[]): void {
    for (const { interrupted, turnId } of messages) if (interrupted && turnId) this.#turnIds.add(turnId);
  }

  mark(messages: readonly HalvetBotMessage[]): readonly HalvetBotMessage[] {
    return messages.map((message) =>
      message.role === 'assistant' && message.turnId && this.#turnIds.has(message.turnId)
        ? { ...message, interrupted: true }
        : message,
    );
  }
}
