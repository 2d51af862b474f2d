import type { HalvetBotMessage, HalvetBotPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { isCompileResponse } from './compile-response';

/** Whether the bot has begun to act on a message. Reasoning alone changes nothing. */
export const hasReaction = (parts: readonly HalvetBotPart[]): boolean =>
  parts.some((part) => part.type === 'tool' || (part.type === 'text' && part.text.trim() !== ''));

/**
 * Returns the responses to cards that the bot never reacted to, so that their request is still open. Only histories
 * of earlier versions hold such responses.
 */
export function findUnreceivedResponses(
  messages: readonly HalvetBotMessage[],
): ReadonlySet<HalvetBotMessage> {
  const unreceived = new Set<HalvetBotMessage>();
  let isReceived = false;
  for (const message of messages.toReversed()) {
    if (message.role === 'assistant') isReceived ||= hasReaction(message.parts);
    if (message.role !== 'user') continue;
    const isAnswer = isResponse(message);
    if (isAnswer && !isReceived) unreceived.add(message);
    // Earlier versions sent a failed response along with the next message, unless that was a response too.
    isReceived = !isAnswer;
  }
  return unreceived;
}

const isResponse = ({ parts }: HalvetBotMessage): boolean =>
  parts.some((part) => part.type === 'text' && isCompileResponse(part.text));
