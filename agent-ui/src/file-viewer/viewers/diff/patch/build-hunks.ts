/*
 * Turns the hunks that the `diff` library parsed into `DiffHunk` objects whose lines carry line
 * numbers and offsets into the patch text. `buildHunks` finds the header lines in the section, has
 * their ranges checked, and then builds each hunk from the source lines below its header. The
 * parser's result serves only as a cross-check and to tell how many lines a body has. A violated
 * rule throws and gives up the whole section, so no partial list of hunks is returned.
 */
import type { StructuredPatchHunk } from 'diff';
import type { DiffHunk, DiffLine, PatchSourceLine } from './diff-document';
import { type HunkHeader, parseHunkHeader } from './split-patch';

/** The section is no valid patch, and is shown as source. */
export class InvalidSectionError extends Error {}

const KINDS: Record<string, DiffLine['kind']> = { ' ': 'context', '+': 'insert', '-': 'delete' };

/** Checks the parser's hunks and ties each of their lines to its place in the patch text. */
export function buildHunks(
  entryId: string,
  section: PatchSourceLine[],
  parsed: StructuredPatchHunk[],
): DiffHunk[] {
  const headers = section.flatMap((line, at) => {
    const header = parseHunkHeader(line.text);
    return header ? { header, line, at } : [];
  });
  // The two lists are paired by index below, so they must have the same length.
  if (headers.length !== parsed.length) throw new InvalidSectionError('Invalid hunk header');
  checkCoordinates(headers.map(({ header }) => header));

  return headers.map(({ header, line, at }, index) => {
    const texts = parsed[index]!.lines;
    const body = section.slice(at + 1, at + 1 + texts.length);
    // This throws a plain `Error`, not an `InvalidSectionError`, so code that catches only the
    // latter lets it through.
    if (texts.some((text, row) => text !== body[row]?.text)) throw new Error('Patch source mapping failed');
    const id = `${entryId}/h${index}`;
    // A hunk without body lines ends where its header line ends.
    return {
      id,
      header: line.text,
      sourceSpan: { start: line.start, end: (body.at(-1) ?? line).fullEnd },
      ...header,
      lines: buildLines(id, header, body),
    };
  });
}

/** Returns the lines that a hunk covers on each side. The header of an empty range names the line before. */
export function hunkRanges({ oldStart, oldLines, newStart, newLines }: HunkHeader) {
  // For `@@ -0,0 +1,3 @@` the old range is 1 to 1 and the new one 1 to 4, with the end excluded.
  // The shift lets the 0 of an empty side pass the check for `start < 1`.
  const range = (start: number, count: number) =>
    count === 0 ? { start: start + 1, end: start + 1 } : { start, end: start + count };
  return { old: range(oldStart, oldLines), new: range(newStart, newLines) };
}

function checkCoordinates(headers: HunkHeader[]): void {
  const ends = { old: 0, new: 0 };
  for (const ranges of headers.map(hunkRanges)) {
    for (const side of ['old', 'new'] as const) {
      const { start, end } = ranges[side];
      if (start < 1 || !Number.isSafeInteger(end)) throw new InvalidSectionError('Invalid hunk coordinates');
      // Hunks may touch, because `end` is excluded: after `-1,3` the next may start at 4, but not
      // at 3.
      if (start < ends[side]) throw new InvalidSectionError('Overlapping or unsafe hunk');
      ends[side] = end;
    }
  }
}

function buildLines(hunkId: string, header: HunkHeader, body: PatchSourceLine[]): DiffLine[] {
  const lines: DiffLine[] = [];
  // The start of an empty side is not shifted here. No line takes a number from that side, so the
  // counter still matches the final check.
  let oldLine = header.oldStart;
  let newLine = header.newStart;
  for (const { text, start, end } of body) {
    // The marker is no line of the file: it takes no id or number, and only flags the line before
    // it.
    if (text.startsWith('\\')) {
      const previous = lines.at(-1);
      if (!previous) throw new InvalidSectionError('EOF marker has no line');
      previous.noNewlineAtEnd = true;
      continue;
    }
    // Editors and mail programs strip the space of an empty context line.
    const isBare = text === '' || text === '\r';
    const kind = isBare ? 'context' : KINDS[text[0]!];
    if (!kind) throw new InvalidSectionError('Invalid hunk operation');
    lines.push({
      id: `${hunkId}/l${lines.length}`,
      kind,
      text: isBare ? text : text.slice(1),
      oldLine: kind === 'insert' ? undefined : oldLine++,
      newLine: kind === 'delete' ? undefined : newLine++,
      patchSpan: { start: isBare ? start : start + 1, end },
    });
  }
  // A header `-1,3 +1,3` followed by the single line ` a` leaves both counters at 2 instead of 4.
  if (oldLine !== header.oldStart + header.oldLines || newLine !== header.newStart + header.newLines) {
    throw new InvalidSectionError('Hunk body count mismatch');
  }
  return lines;
}
