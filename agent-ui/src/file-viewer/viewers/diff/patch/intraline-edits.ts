import { type Change, diffChars, diffWordsWithSpace } from 'diff';
import type { DiffOptions } from '../diff-options';
import type { DiffLine, Span } from './diff-document';
import { DIFF_LIMITS } from './diff-limits';

export interface ChangeRun {
  deletes: DiffLine[];
  inserts: DiffLine[];
}

const GIVE_UP = { timeout: DIFF_LIMITS.timeoutMs, maxEditLength: DIFF_LIMITS.editLength };

/** Returns the context lines of a hunk, and between them each run of changed lines as one item. */
export function groupChangeRuns(lines: readonly DiffLine[]): (DiffLine | ChangeRun)[] {
  const items: (DiffLine | ChangeRun)[] = [];
  let run: ChangeRun | undefined;
  for (const line of lines) {
    if (line.kind === 'context') {
      run = undefined;
      items.push(line);
      continue;
    }
    if (!run) {
      run = { deletes: [], inserts: [] };
      items.push(run);
    }
    (line.kind === 'delete' ? run.deletes : run.inserts).push(line);
  }
  return items;
}

/** Finds what changed inside the replaced lines of a hunk. `skipped` tells that a run was too costly. */
export function findIntralineEdits(lines: readonly DiffLine[], mode: DiffOptions['intraline']) {
  const edits = new Map<string, Span[]>();
  let skipped = false;
  const deadline = performance.now() + DIFF_LIMITS.taskBudgetMs;
  for (const run of mode ? groupChangeRuns(lines) : []) {
    if ('id' in run || run.deletes.length === 0 || run.inserts.length === 0) continue;
    const changes = performance.now() < deadline ? diffRun(run, mode) : undefined;
    if (!changes) {
      skipped = true;
      continue;
    }
    markLines(run.deletes, changedSpans(changes, 'removed'), edits);
    markLines(run.inserts, changedSpans(changes, 'added'), edits);
  }
  return { edits, skipped };
}

function diffRun({ deletes, inserts }: ChangeRun, mode: DiffOptions['intraline']): Change[] | undefined {
  if (Math.max(deletes.length, inserts.length) > DIFF_LIMITS.intralineLines) return undefined;
  const oldText = deletes.map((line) => line.text).join('\n');
  const newText = inserts.map((line) => line.text).join('\n');
  if (oldText.length + newText.length > DIFF_LIMITS.intralineUnits) return undefined;
  if (mode === 'character') return diffChars(oldText, newText, GIVE_UP);
  const words = diffWordsWithSpace(oldText, newText, GIVE_UP);
  return words && refineWordChanges(words);
}

/** Compares short replacements by character, so that a changed digit doesn't mark its whole word. */
function refineWordChanges(words: Change[]): Change[] {
  const deadline = performance.now() + DIFF_LIMITS.timeoutMs;
  const refined: Change[] = [];
  for (const change of words) {
    // The library joins neighbouring words, and lists what was removed before what replaces it.
    const removed = change.added && refined.at(-1)?.removed ? refined.at(-1)!.value : undefined;
    const isShort = removed && removed.length + change.value.length <= DIFF_LIMITS.refineUnits;
    const characters = isShort && performance.now() < deadline && diffChars(removed, change.value, GIVE_UP);
    if (characters && sharesMostText(characters)) refined.splice(-1, 1, ...characters);
    else refined.push(change);
  }
  return refined;
}

/** Unrelated words always share some letters, and marking around those would only scatter the mark. */
function sharesMostText(changes: Change[]): boolean {
  const lengthOf = (parts: Change[]) => parts.reduce((sum, { value }) => sum + value.length, 0);
  const shared = lengthOf(changes.filter(({ added, removed }) => !added && !removed));
  return shared >= lengthOf(changes) / 2;
}

/** Returns the spans of one side's text that the other side doesn't have. */
function changedSpans(changes: Change[], side: 'added' | 'removed'): Span[] {
  const spans: Span[] = [];
  let offset = 0;
  for (const change of changes) {
    const end = offset + change.value.length;
    if (change[side]) spans.push({ start: offset, end });
    if (change[side] || !(change.added || change.removed)) offset = end;
  }
  return spans;
}

function markLines(lines: DiffLine[], spans: Span[], edits: Map<string, Span[]>): void {
  let lineStart = 0;
  for (const { id, text } of lines) {
    const inLine = spans
      .map(({ start, end }) => ({
        start: Math.max(start - lineStart, 0),
        end: Math.min(end - lineStart, text.length),
      }))
      .filter(({ start, end }) => start < end);
    if (inLine.length > 0) edits.set(id, inLine);
    lineStart += text.length + 1;
  }
}
