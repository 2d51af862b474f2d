import { commonPrefixLength } from '@agent-ui/chat/markdown/common-prefix-length';
import { isPlainObject } from '@ui-base/records/plain-object';
import { ROOT_URI } from '@ui-base/resource-uri/halvet-uri';
import type { DraftStore } from '@workspace-ui/context/draft-store';
import type { EditableDocument } from '../model/file-editing-capability';

/** An open editor's state in the draft store. */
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

export interface KeptFileDraft extends FileDraft {
  address: string;
  time: number;
}

/** Returns the drafts of all files, the latest first. */
export async function listFileDrafts(store: DraftStore | undefined): Promise<KeptFileDraft[]> {
  const addresses = (await store?.list(ROOT_URI)) ?? [];
  const drafts = await Promise.all(addresses.map((address) => readFileDraft(store, address)));
  return drafts.filter((draft) => draft !== undefined).sort((a, b) => b.time - a.time);
}

export async function readFileDraft(
  store: DraftStore | undefined,
  address: string | undefined,
): Promise<KeptFileDraft | undefined> {
  if (address === undefined) return undefined;
  const kept = await store?.read(address);
  if (!kept || !isPlainObject(kept.value) || !isPlainObject(kept.base)) return undefined;
  const { start, removed, inserted, sent } = kept.value as Partial<StoredDraft>;
  const document = kept.base as unknown as EditableDocument;
  if (typeof document.content !== 'string' || typeof inserted !== 'string') return undefined;
  if (start === undefined || removed === undefined) return undefined;
  const draft = document.content.slice(0, start) + inserted + document.content.slice(start + removed);
  return { address, document, draft, sent: sent ?? [], time: kept.time };
}
