/*
 * Prepares what the view needs beyond the parsed text of an entry: syntax tokens for both sides
 * and the edits within lines, all keyed by line id. `prepareEntryPresentation` answers from the
 * document's cache or lets `present` do the work hunk by hunk, with pauses so that long entries
 * don't block the event loop. An abort throws, and nothing is cached then.
 */
import { ensureGrammar } from '../../../../syntax/ensure-grammar';
import { type TokenSegment, tokenizeToLines } from '../../../../syntax/tokenize-to-lines';
import { TimeSlice } from '../../../time-slice';
import { codeLanguageForFileName } from '../../code/code-languages';
import type { DiffOptions } from '../diff-options';
import type { DiffDocument, DiffEntry, DiffLine, EntryPresentation } from './diff-document';
import { DIFF_LIMITS } from './diff-limits';
import { findIntralineEdits } from './intraline-edits';
import { displayLineText } from './source-lines';

/**
 * Counts presentations per document, not bytes.
 */
const CACHE_SIZE = 8;

/**
 * The intraline mode is part of the key because it changes `edits`; each mode takes its own place
 * in the cache.
 */
export const entryPresentationKey = (entry: DiffEntry, { intraline }: DiffOptions) =>
  `${entry.id}:${intraline}`;

/** Colours an entry and finds the changes within its lines. The result is cached in the document. */
export async function prepareEntryPresentation(
  { presentations }: DiffDocument,
  entry: DiffEntry,
  options: DiffOptions,
  signal: AbortSignal,
): Promise<EntryPresentation> {
  signal.throwIfAborted();
  const key = entryPresentationKey(entry, options);
  const cached = presentations.get(key);
  if (cached) return cached;

  const presentation = await present(entry, options, signal);
  signal.throwIfAborted();
  // A `Map` iterates in insertion order, so the entry stored first goes. A cache hit doesn't renew
  // its place.
  if (presentations.size >= CACHE_SIZE) presentations.delete(presentations.keys().next().value!);
  presentations.set(key, presentation);
  return presentation;
}

async function present(
  entry: DiffEntry,
  options: DiffOptions,
  signal: AbortSignal,
): Promise<EntryPresentation> {
  const result: EntryPresentation = {
    oldTokens: new Map(),
    newTokens: new Map(),
    edits: new Map(),
    skipped: false,
  };
  // Context lines belong to both sides and get tokens in each, since the lines around them differ.
  // A rename can also change the language, so each side goes by its own path first.
  const sides = [
    {
      without: 'insert',
      tokens: result.oldTokens,
      language: codeLanguageForFileName(entry.oldPath ?? entry.newPath),
    },
    {
      without: 'delete',
      tokens: result.newTokens,
      language: codeLanguageForFileName(entry.newPath ?? entry.oldPath),
    },
  ];
  // The grammars must be there before the loop, because `tokenize` doesn't wait for anything.
  await Promise.all(sides.map(({ language }) => ensureGrammar(language)));

  const slice = new TimeSlice(signal, DIFF_LIMITS.taskBudgetMs);
  for (const { lines } of entry.hunks) {
    for (const { without, tokens, language } of sides) {
      const sideLines = lines.filter((line) => line.kind !== without);
      tokenize(sideLines, language, tokens);
      if (slice.isUsedUp) await slice.pause();
    }
    const { edits, skipped } = findIntralineEdits(lines, options.intraline);
    for (const [lineId, spans] of edits) result.edits.set(lineId, spans);
    result.skipped ||= skipped;
  }
  return result;
}

function tokenize(
  lines: DiffLine[],
  language: string | undefined,
  tokens: Map<string, TokenSegment[]>,
): void {
  // The lines are joined so that a construct spanning several of them is coloured as one. No text
  // contains a line feed, so the tokenizer's line index leads back to the `DiffLine`.
  const text = lines.map((line) => displayLineText(line.text)).join('\n');
  if (text.length > DIFF_LIMITS.highlightUnits) return;
  for (const [index, segments] of tokenizeToLines(text, language)?.entries() ?? []) {
    tokens.set(lines[index]!.id, segments);
  }
}
