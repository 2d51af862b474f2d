import type { ChangeObject } from 'diff';

const BYTE_ORDER_MARK = /^\uFEFF/;
const LINE_END = /\r\n?|\n/g;

/** Ends the comparison of two long texts that have little in common. */
const COMPARE_LIMIT_MS = 1000;

export const withoutByteOrderMark = (text: string): string => text.replace(BYTE_ORDER_MARK, '');

/**
 * Returns an edited text as it is to be stored in place of `stored`. An editor holds no byte order mark, and LF as
 * the only line end, so these come from the stored text.
 */
export async function asStored(stored: string, edited: string): Promise<string> {
  const mark = BYTE_ORDER_MARK.exec(stored)?.[0] ?? '';
  return mark + (await withLineEndsOf(withoutByteOrderMark(stored), edited));
}

/** Each line keeps its own end. A new one gets that of the line before. */
async function withLineEndsOf(stored: string, edited: string): Promise<string> {
  const storedEnds: string[] = stored.match(LINE_END) ?? [];
  const [firstEnd = '\n'] = storedEnds;
  if (storedEnds.every((end) => end === firstEnd)) return edited.replaceAll('\n', firstEnd);

  const { diffArrays } = await import('diff');
  const lines = edited.split('\n');
  const changes = diffArrays(stored.split(LINE_END), lines, { timeout: COMPARE_LIMIT_MS });
  const positions = changes ? storedPositions(changes) : [...lines.keys()];
  let text = '';
  let end = '';
  for (const [index, line] of lines.entries()) {
    text += end + line;
    end = storedEnds[positions[index] ?? -1] ?? (end || firstEnd);
  }
  return text;
}

/** Returns for each edited line the position of the stored line that it is or replaces, if there is one. */
function storedPositions(changes: ChangeObject<string[]>[]): (number | undefined)[] {
  const positions: (number | undefined)[] = [];
  let next = 0;
  let end = 0;
  for (const { added, removed, count } of changes) {
    // Removed lines come before those that replace them.
    if (!added && !removed) next = end;
    if (!added) end += count;
    if (removed) continue;
    for (let line = 0; line < count; line++) positions.push(next < end ? next++ : undefined);
    next = end;
  }
  return positions;
}
