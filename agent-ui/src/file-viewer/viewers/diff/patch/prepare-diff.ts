/*
 * Takes a patch from its bytes to a `DiffDocument`: decode, split into lines, split into mails and
 * files, then build an entry per file. `prepareDiff` adds the presentation of the first entry,
 * while the others are left to later calls of `prepareEntryPresentation`. The abort signal is
 * checked after the waits, and long loops pause in between.
 */
import { toHex } from '@ui-base/text/hex';
import { decodeBytes } from '../../../decoding/decode-bytes';
import { detectEncoding } from '../../../decoding/detect-encoding';
import type { ContentResource } from '../../../readers/content-resource';
import { TimeSlice } from '../../../time-slice';
import type { PrepareContext } from '../../../viewer-adapter';
import type { DiffOptions } from '../diff-options';
import { buildEntry } from './build-entry';
import type { DiffDocument, DiffEntry } from './diff-document';
import { DIFF_LIMITS } from './diff-limits';
import { prepareEntryPresentation } from './entry-presentation';
import { spanOfLines, splitSourceLines } from './source-lines';
import { splitPatch } from './split-patch';

/** Reads and parses a patch. The first entry's presentation is ready in the result. */
export async function prepareDiff(
  content: ContentResource,
  { signal }: Pick<PrepareContext, 'signal'>,
  options: DiffOptions,
): Promise<DiffDocument> {
  const bytes = new Uint8Array(await content.getArrayBuffer());
  signal.throwIfAborted();
  const diff = await parseDiffDocument(decodeBytes(bytes, detectEncoding(bytes)), signal);
  // An empty text has no lines, and so no parts and no entries.
  if (diff.entries[0]) await prepareEntryPresentation(diff, diff.entries[0], options, signal);
  return diff;
}

export async function parseDiffDocument(rawText: string, signal: AbortSignal): Promise<DiffDocument> {
  const sourceLines = splitSourceLines(rawText);
  // Splitting checks the size limits, so an oversized patch throws before it is hashed or parsed.
  const split = splitPatch(sourceLines);
  const revision = await revisionOf(rawText);
  signal.throwIfAborted();

  const slice = new TimeSlice(signal, DIFF_LIMITS.taskBudgetMs);
  const entries: DiffEntry[] = [];
  for (const [partIndex, { sections, isEncodedMail }] of split.entries()) {
    for (const [entryIndex, section] of sections.entries()) {
      // Hunks and lines extend this id, as in `<revision>/0/2/h1/l5`, which keeps ids unique
      // across the document.
      const id = `${revision}/${partIndex}/${entryIndex}`;
      entries.push(buildEntry({ id, partIndex, entryIndex }, section, isEncodedMail));
      if (slice.isUsedUp) await slice.pause();
    }
  }
  const parts = split.map(({ title, lines }, index) => ({ index, title, sourceSpan: spanOfLines(lines) }));
  return { revision, rawText, sourceLines, parts, entries, presentations: new Map() };
}

async function revisionOf(text: string): Promise<string> {
  // The hash covers the decoded text as UTF-8, not the bytes of the file, because all offsets
  // refer to that text.
  const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text)));
  return `diff-text-v1:sha256:${toHex(hash)}`;
}
