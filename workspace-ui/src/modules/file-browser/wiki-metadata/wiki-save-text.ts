import { isAtLineStart } from '@ui-base/markdown/is-inside-code';
import { ConflictRepairError, conflictRepairMessage } from './conflict-repair-error';
import { appendSeparator } from './conflict-trailer';
import { markConflictFixed } from './mark-conflict-fixed';
import { splitConflictTrailer } from './split-conflict-trailer';

/** Returns the text that saving a wiki page writes. With `recordId`, the save repairs that conflict. */
export function wikiSaveText(wikiSource: string, draft: string, recordId?: string): string {
  if (recordId !== undefined) return repairText(wikiSource, draft, recordId);
  const { document, payloads, complete } = splitConflictTrailer(wikiSource);
  if (!payloads.length) return draft;
  // The server takes the records from its stored snapshot.
  if (complete) return appendSeparator(draft);
  // The server can't read an unclosed block, so it is written back. It is only recognised at a line's start.
  const lineBreak = isAtLineStart(draft, draft.length) ? '' : '\n';
  return draft + lineBreak + wikiSource.slice(document.length);
}

function repairText(wikiSource: string, draft: string, recordId: string): string {
  try {
    return markConflictFixed(wikiSource, draft, recordId);
  } catch (error) {
    if (!(error instanceof ConflictRepairError)) throw error;
    throw new Error(conflictRepairMessage(error.code), { cause: error });
  }
}
