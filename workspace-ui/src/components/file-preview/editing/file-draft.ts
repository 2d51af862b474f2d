import { commonPrefixLength } from '@agent-ui/chat/markdown/common-prefix-length';
import { isPlainObject } from '@ui-base/records/plain-object';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import type { EditableDocument } from '../model/file-editing-capability';

/** What the draft store keeps of an open editor. */
export interface FileDraft {
  /** As it was loaded, so that a later save still compares with the right text. */
  document: EditableDocument;
  draft: string;
  /** Texts that were sent to the server. It may hold one of them if a response was lost. */
  sent: readonly string[];
}

/** The stored form. It has only what differs from the document, since every key press writes it. */
interface StoredDraft {
  start: number;
  removed: number;
  inserted: string;
  sent: readonly string[];
}

export function writeFileDraft(store: DraftStore, address: string, { document, draft, sent }: FileDraft) {
  const { content } = document;
  const start = commonPrefixLength(content, draft);
  const end = commonEndLength(content.slice(start), draft.slice(start));
  const removed = content.length - end - start;
  const value: StoredDraft = { start, removed, inserted: draft.slice(start, draft.length - end), sent };
  store.write(address, value, document);
}

function commonEndLength(a: string, b: string): number {
  const isSame = (end: number, size: number) =>
    a.slice(a.length - end - size, a.length - end) === b.slice(b.length - end - size, b.length - end);
  const longest = Math.min(a.length, b.length);
  let end = 0;
  // Larger steps first, since a file may have millions of characters.
  for (const size of [4096, 1]) while (end + size <= longest && isSame(end, size)) end += size;
  return end;
}

export async function readFileDraft(
  store: DraftStore | undefined,
  address: string | undefined,
): Promise<(FileDraft & { time: number }) | undefined> {
  const kept = address === undefined ? undefined : await store?.read(address);
  if (!kept || !isPlainObject(kept.value) || !isPlainObject(kept.base)) return undefined;
  const { start, removed, inserted, sent } = kept.value as Partial<StoredDraft>;
  const document = kept.base as unknown as EditableDocument;
  if (typeof document.content !== 'string' || typeof inserted !== 'string') return undefined;
  if (start === undefined || removed === undefined) return undefined;
  const draft = document.content.slice(0, start) + inserted + document.content.slice(start + removed);
  return { document, draft, sent: sent ?? [], time: kept.time };
}
