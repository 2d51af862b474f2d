import type { SessionTurn } from '@shared/sessions';
import { typedFormOf } from '../parsers/shared/prompt-text';
import type { HeldMessage } from '../server/held-messages';
import { comparable, type HeldText, paragraphsOf } from './comparable-text';
import { cutMessagesIn, withoutHeader } from './conversation-messages';
import { pairTurns, type StoredTurn } from './pair-turns';

/** A turn of the log, as a server session has it. */
interface HeldTurn {
  /** All that stands behind the prompt. */
  replies: readonly HeldText[];
  /** The archive of the prompt, or undefined if that waits for a commit or wasn't read. */
  archive?: number;
}

/** What one server session has of a log. */
export interface HeldTurns {
  /** By the turn's position in the log, in order. */
  found: ReadonlyMap<number, HeldTurn>;
  /** The positions of the first and the last turn found. */
  first?: number;
  last?: number;
}

/** The first `sentCount` turns are known to be on the server. Their messages needn't be among these. */
export function findHeldTurns(
  turns: readonly SessionTurn[],
  messages: readonly HeldMessage[],
  sentCount = 0,
): HeldTurns {
  const { continued, held } = turnsIn(messages);
  const pairs = pairTurns(turns, held);
  const columns = [...pairs.values()].sort((a, b) => a - b);
  const nextColumn = new Map(columns.map((column, index) => [column, columns[index + 1]]));
  const found = new Map<number, HeldTurn>();
  for (const position of turns.keys()) {
    const column = pairs.get(position);
    if (column !== undefined) {
      // Prompts that the log doesn't have may be notes of the program, so that the replies belong to this one.
      const replies = held.slice(column, nextColumn.get(column)).flatMap((turn) => turn.replies);
      found.set(position, { replies, archive: held[column]!.archive });
    } else if (position === sentCount - 1) {
      // Replies before the first prompt continue what was sent last.
      found.set(position, { replies: continued });
    }
  }
  const positions = [...found.keys()];
  return { found, first: positions[0], last: positions.at(-1) };
}

export function repliesIn(messages: readonly HeldMessage[]): HeldText[] {
  const { continued, held } = turnsIn(messages);
  return [...continued, ...held.flatMap(({ replies }) => replies)];
}

function turnsIn(messages: readonly HeldMessage[]): { continued: HeldText[]; held: StoredTurn[] } {
  const cut = cutMessagesIn(messages);
  const continued: HeldText[] = [];
  const held: StoredTurn[] = [];
  for (const message of messages) {
    const content = withoutHeader(message.content);
    const isCut = cut.has(message);
    if (message.role === 'user') {
      const prompt = { text: comparable(typedFormOf(content)), isCut };
      held.push({ prompt, replies: [], archive: message.archive });
    } else {
      const texts = paragraphsOf(content);
      const replies = texts.map((text, index) => ({ text, isCut: isCut && index === texts.length - 1 }));
      (held.at(-1)?.replies ?? continued).push(...replies);
    }
  }
  return { continued, held };
}
