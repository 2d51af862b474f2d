// The entry to this folder. The markdown parser is large, so it loads only for a text that may have a trailer.
import type { WikiConflictRecord } from '@workspace-ui/components/wiki-dashboard/wiki-conflict-record';
import { BLOCK_NAME, BODY_SEPARATOR, type ConflictTrailer } from './conflict-trailer';
import type { WikiConflicts } from './parse-wiki-conflicts';

export async function readConflictTrailer(text: string): Promise<ConflictTrailer> {
  if (!text.includes(BLOCK_NAME) && !text.includes(BODY_SEPARATOR)) {
    return { document: text, payloads: [], blocks: [], complete: true };
  }
  const { splitConflictTrailer } = await import('./split-conflict-trailer');
  return splitConflictTrailer(text);
}

export async function readWikiConflicts(text: string): Promise<WikiConflicts> {
  if (!text.includes(BLOCK_NAME)) return { status: 'missing' };
  const { parseWikiConflicts } = await import('./parse-wiki-conflicts');
  return parseWikiConflicts(text);
}

/** Returns the text to write for a draft. A repair that is refused throws an error with the text for the user. */
export async function prepareWikiSave(
  wikiSource: string | undefined,
  draft: string,
  record?: Pick<WikiConflictRecord, 'id'>,
): Promise<string> {
  if (wikiSource === undefined) return draft;
  const { wikiSaveText } = await import('./wiki-save-text');
  return wikiSaveText(wikiSource, draft, record?.id);
}
