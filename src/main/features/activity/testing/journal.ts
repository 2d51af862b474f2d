import {
  type HollowmereSessionBundle,
  readActivityRow,
  readBundle,
  readJournalRow,
} from '@main/features/activity/harness/bundle';

type Row = Record<string, unknown>;

const START_MS = Date.UTC(2026, 2, 1, 9);

/** For tests: rows as the harness writes them, a second apart. Other columns are given by name. */
export function inbound(seq: number, text: string, columns: Row = {}): Row {
  return journalRow('inbound', seq, { text, inbound_seq: 100 + seq, ...columns });
}

/** Without `inbound_seq`, the reply refers to no message. */
export function outbound(seq: number, text: string, columns: Row = {}): Row {
  return journalRow('outbound', seq, { text, ...columns });
}

/** `answers` is the `seq` of the message. */
export function activity(answers: number, kind: string, detail: object = {}, columns: Row = {}): Row {
  const id = 1000 + answers;
  const detail_json = JSON.stringify(detail);
  return { id, kind, inbound_seq: 100 + answers, detail_json, occurred_at_ms: START_MS, ...columns };
}

export function bundleOf(rows: { journal: Row[]; activities?: Row[] } & Row): HollowmereSessionBundle {
  const { journal, activities = [], ...others } = rows;
  const bundle = { instanceName: 'harbour', viewMode: 'chat', target: 'c1', ...others };
  return readBundle({ ...bundle, journalRows: journal, activities })!;
}

export const activityRows = (...rows: Row[]) => rows.map(readActivityRow);

function journalRow(kind: string, seq: number, columns: Row): Row {
  return {
    ...readJournalRow({ status: 'COMMITTED', epoch: 7, chat_id: 'c1' }),
    kind,
    seq,
    at_ms: START_MS + seq * 1000,
    ...columns,
  };
}
