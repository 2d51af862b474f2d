import { clamp } from '@ui-base/numbers/clamp';
import type { HalvetBotMessage, MessageActionEntry, StreamingTurn } from './bot-message';
import { shownText } from './message-text';

const STREAMING_ITEM_ID = '__streaming__';

/** One or more messages of a turn, shown as one. */
export interface BotListMessage extends HalvetBotMessage {
  actions: readonly MessageActionEntry[];
  /** The messages that it was merged from. */
  sources: readonly HalvetBotMessage[];
}

export interface BotListItem {
  id: string;
  message: BotListMessage;
  showsTime: boolean;
}

/** Returns the merged message whose time the item shows. */
export function timestampSource(message: BotListMessage): HalvetBotMessage {
  return message.sources.findLast(({ createdAt }) => createdAt) ?? message.sources[0] ?? message;
}

function ownActions({ id, action, actions }: HalvetBotMessage): readonly MessageActionEntry[] {
  return actions ?? (action ? [{ messageId: id, action }] : []);
}

function continuesTurn(item: HalvetBotMessage, next: HalvetBotMessage): boolean {
  if (item.role !== 'assistant' || next.role !== 'assistant') return false;
  return !item.turnId || !next.turnId || item.turnId === next.turnId;
}

/** Joins the neighbouring assistant messages of one turn. */
export function mergeTurnMessages(messages: readonly HalvetBotMessage[]): BotListMessage[] {
  const merged: BotListMessage[] = [];
  for (const message of messages) {
    const last = merged.at(-1);
    if (last && continuesTurn(last, message)) {
      last.parts = [...last.parts, ...message.parts];
      last.turnId ||= message.turnId;
      last.streaming ||= message.streaming;
      last.interrupted ||= message.interrupted;
      last.unsaved ||= message.unsaved;
      last.createdAt = message.createdAt || last.createdAt;
      last.actions = [...last.actions, ...ownActions(message)];
      last.sources = [...last.sources, message];
    } else {
      merged.push({
        ...message,
        parts: [...message.parts],
        actions: ownActions(message),
        sources: [message],
      });
    }
  }
  return merged;
}

/** Returns the rows of the list. Messages are never merged across the streamed reply. */
export function insertStreamingItem(
  messages: readonly HalvetBotMessage[],
  streaming: StreamingTurn | undefined,
): BotListItem[] {
  const index = clamp(streaming?.insertIndex ?? messages.length, 0, messages.length);
  const rows = [
    ...mergeTurnMessages(messages.slice(0, index)),
    ...(streaming ? [growingMessage(streaming)] : []),
    ...mergeTurnMessages(messages.slice(index)),
  ];
  const timed = messagesWithTime(rows);
  return rows.map((message) => ({ id: message.id, message, showsTime: timed.has(message) }));
}

const growingMessage = ({ id = STREAMING_ITEM_ID, parts }: StreamingTurn): BotListMessage => ({
  id,
  role: 'assistant',
  parts,
  streaming: true,
  actions: [],
  sources: [],
});

/** A time is shown on every user message, and on the last answer with text in each turn. */
function messagesWithTime(messages: readonly BotListMessage[]): Set<BotListMessage> {
  const timed = new Set<BotListMessage>();
  let turnHasTime = false;
  for (const message of messages.toReversed()) {
    if (message.role === 'user') {
      timed.add(message);
      turnHasTime = false;
    } else if (
      !turnHasTime &&
      message.role === 'assistant' &&
      message.parts.some(({ type }) => type === 'text')
    ) {
      timed.add(message);
      turnHasTime = true;
    }
  }
  return timed;
}

/** Estimates the height of a row in pixels, before it is measured. */
export function estimateBotItemSize({ message }: BotListItem): number {
  if (message.streaming) return 96;
  if (message.role === 'system') return 56;
  let size = 72;
  for (const part of message.parts) {
    if (part.type === 'text') size += 0.4 * shownText(part).length;
    if (part.type === 'reasoning' || part.type === 'tool') size += 48;
  }
  return Math.min(size, 640);
}
