import type { StoredMessage } from '@main/features/workbench-auth/server-session';
import type { SessionTurn } from '@shared/sessions';
import type { HeldMessages } from '../server/held-messages';
import { cutMessagesIn, withoutHeader } from './conversation-messages';

interface HeldTurn {
  prompt: HeldText;
  /** Undefined if only the prompt has arrived. */
  reply?: HeldText;
  /** Some plug-ins send every message of a reply, others only the last one. */
  lastReply?: HeldText;
}

interface HeldText {
  text: string;
  /** Whether it is only the beginning of the turn's own text. */
  isCut: boolean;
}

/**
 * Returns the turns that none of the server sessions holds. Plug-ins and older versions word some turns
 * differently, so a turn before the newest one found counts as held too, unless it is only among the lost ones. If
 * none is found, only the turns that are newer than all messages are missing.
 */
export function missingTurns(
  turns: readonly SessionTurn[],
  held: readonly Pick<HeldMessages, 'messages' | 'lost'>[],
): SessionTurn[] {
  const found = new Map(held.flatMap(({ messages }) => alignTurns(turns, turnsIn(messages))));
  const lost = new Map(held.flatMap(({ lost }) => alignTurns(turns, turnsIn(lost))));
  const newest = Math.max(-1, ...found.keys());
  const lastAt = Math.max(...held.flatMap(({ messages }) => messages.map(({ createdAt = 0 }) => createdAt)));
  return turns.flatMap((turn, index) => {
    // Where only the prompt has arrived, its reply is missing.
    if (index === newest) {
      const isUnanswered = !found.get(index)!.reply && turn.assistantReply.trim() !== '';
      return isUnanswered ? { ...turn, userPrompt: '' } : [];
    }
    const isNew = newest >= 0 ? index > newest : !(Date.parse(turn.startedAt) <= lastAt);
    return isNew || (lost.has(index) && !found.has(index)) ? turn : [];
  });
}

/**
 * Pairs each turn's index with the same turn on the server, in order, for as many as possible. Of equal turns the
 * earliest are paired, so that a repeated "go on" isn't mistaken for the one before.
 */
function alignTurns(turns: readonly SessionTurn[], held: readonly HeldTurn[]): [number, HeldTurn][] {
  const texts = turns.map(
    ({ userPrompt, assistantReply }) => [plain(userPrompt), plain(assistantReply)] as const,
  );
  const isSame = (row: number, column: number) => isSameTurn(...texts[row]!, held[column]!);
  const pairs: [number, HeldTurn][] = [];
  let [row, column] = [0, 0];
  const pair = () => pairs.push([row++, held[column++]!]);
  const isInside = () => row < turns.length && column < held.length;
  // Usually one is the beginning of the other, and there is nothing to search.
  while (isInside() && isSame(row, column)) pair();
  const counts = isInside() ? countPairs(row, turns.length, held.length, isSame) : [];
  while (isInside()) {
    if (isSame(row, column)) pair();
    else if (counts[row]![column + 1] === counts[row]![column]) column++;
    else row++;
  }
  return pairs;
}

/** Returns, for each position in both lists, how many pairs the rest of them can form. */
function countPairs(
  start: number,
  rows: number,
  columns: number,
  isSame: (row: number, column: number) => boolean,
): Uint16Array[] {
  const counts: Uint16Array[] = [];
  counts[rows] = new Uint16Array(columns + 1);
  for (let row = rows - 1; row >= start; row--) {
    const below = counts[row + 1]!;
    const own = new Uint16Array(columns + 1);
    for (let column = columns - 1; column >= 0; column--) {
      own[column] = isSame(row, column) ? below[column + 1]! + 1 : Math.max(below[column]!, own[column + 1]!);
    }
    counts[row] = own;
  }
  return counts;
}

function isSameTurn(ownPrompt: string, ownReply: string, { prompt, reply, lastReply }: HeldTurn): boolean {
  const isReply = (held: HeldText | undefined) => held && isSameText(ownReply, held);
  return isSameText(ownPrompt, prompt) && (!reply || isReply(reply) || isReply(lastReply)) === true;
}

function isSameText(own: string, { text, isCut }: HeldText): boolean {
  return isCut ? own.startsWith(text) : own === text;
}

function turnsIn(messages: readonly StoredMessage[]): HeldTurn[] {
  const cut = cutMessagesIn(messages);
  const turns: HeldTurn[] = [];
  for (const message of messages) {
    const held = { text: plain(withoutHeader(message.content)), isCut: cut.has(message) };
    const latest = turns.at(-1);
    if (message.role === 'user') {
      turns.push({ prompt: held });
    } else if (latest) {
      const earlier = latest.reply ? `${latest.reply.text} ` : '';
      latest.reply = { text: earlier + held.text, isCut: held.isCut };
      latest.lastReply = held;
    }
  }
  return turns;
}

function plain(text: string): string {
  return text.replace(/\s+/g, ' ').trim();
}
