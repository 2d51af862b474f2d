import { safeParseJsonObject } from '../parsers/shared/json-text';
import type { HarnessActivityRow, HollowmereSessionBundle, JournalRow } from './bundle';

/** An inbound message with its replies and activities. */
export interface Exchange {
  inbound: JournalRow;
  /** In order, excluding reactions. */
  replies: JournalRow[];
  activities: HarnessActivityRow[];
}

/** Rows that were sent, or may have been. */
export const COUNTED_STATUSES = ['COMMITTED', 'UNCERTAIN'];

/** Returns one exchange for each inbound message, the oldest first. */
export function exchangesOf({ journalRows, activities }: HollowmereSessionBundle): Exchange[] {
  const rows = journalRows
    .filter(({ status }) => COUNTED_STATUSES.includes(status))
    .sort((a, b) => a.seq - b.seq);
  const inbounds = rows.filter(({ kind }) => kind === 'inbound');
  const replies = rows.filter((row) => row.kind === 'outbound' && !isReaction(row));

  // A reply without a sequence number belongs to the latest message of its chat.
  const answers = (reply: JournalRow, inbound: JournalRow) =>
    reply.inbound_seq === null
      ? inbound === inbounds.findLast(({ seq, chat_id }) => seq < reply.seq && chat_id === reply.chat_id)
      : inbound.inbound_seq === reply.inbound_seq;

  return inbounds.map((inbound) => ({
    inbound,
    replies: replies.filter((reply) => answers(reply, inbound)),
    activities: activities.filter(
      ({ inbound_seq }) => inbound_seq !== null && inbound_seq === inbound.inbound_seq,
    ),
  }));
}

function isReaction({ detail_json }: JournalRow): boolean {
  return safeParseJsonObject(detail_json).action === 'message.react';
}
