import { recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { readCompileResponse } from '../protocol/compile-response';

/** The user's answers about this task before the current request. */
export interface EarlierAnswers {
  /** The free text that started the task. */
  prompt?: string;
  name?: string;
  skill?: string;
  output?: string;
  sources?: string[];
}

export const textsOf = (message: HalvetBotMessage | undefined): string[] =>
  message?.parts.flatMap((part) => (part.type === 'text' ? [part.text] : [])) ?? [];

/** Walks back through the responses to earlier requests as far as the prompt. The newest value of a card counts. */
export function earlierCompileAnswers(
  messages: readonly HalvetBotMessage[],
  groupId: string,
): EarlierAnswers {
  const earlier: EarlierAnswers = {};
  for (const message of messages.toReversed()) {
    const [text] = message.role === 'user' ? textsOf(message) : [];
    if (text === undefined) continue;
    const response = readCompileResponse(text);
    if (!response) return { ...earlier, prompt: text };
    if (response.toolCallId === groupId) continue;
    for (const { card_type: type, value } of response.answers.map(recordOrEmpty)) {
      if (type === 'compile_name') earlier.name ??= textOrNothing(value);
      if (type === 'compile_skill') earlier.skill ??= textOrNothing(value);
      if (type === 'compile_output_type') earlier.output ??= textOrNothing(value);
      if (type === 'compile_source' && Array.isArray(value)) {
        earlier.sources ??= value.filter((item) => typeof item === 'string');
      }
    }
  }
  return earlier;
}
