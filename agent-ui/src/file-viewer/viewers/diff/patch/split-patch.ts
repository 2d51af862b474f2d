import { DIFF_LINE, MAIL_START_LINE } from '../is-patch-text';
import type { PatchSourceLine } from './diff-document';
import { checkLimit } from './diff-limits';
import { readMailHeaders } from './mail-headers';

/** One mail of a patch series, or the whole text if it is no series. */
export interface SplitPart {
  lines: PatchSourceLine[];
  title?: string;
  /** The body is multipart or transfer-encoded, and so cannot be read as a patch. */
  isEncodedMail: boolean;
  /** The lines of each file. */
  sections: PatchSourceLine[][];
}

export interface HunkHeader {
  oldStart: number;
  oldLines: number;
  newStart: number;
  newLines: number;
}

type Count = (name: 'files' | 'hunks' | 'bodyLines') => void;

export function parseHunkHeader(text: string): HunkHeader | undefined {
  const match = /^@@ -(\d+)(?:,(\d+))? \+(\d+)(?:,(\d+))? @@/.exec(text);
  if (!match) return undefined;
  const [, oldStart, oldLines = 1, newStart, newLines = 1] = match;
  return {
    oldStart: Number(oldStart),
    oldLines: Number(oldLines),
    newStart: Number(newStart),
    newLines: Number(newLines),
  };
}

/** Splits a patch into its mails and each mail into its files, without parsing them yet. */
export function splitPatch(lines: PatchSourceLine[]): SplitPart[] {
  const totals = { files: 0, hunks: 0, bodyLines: 0 };
  const count: Count = (name) => checkLimit(name, ++totals[name]);
  const starts = lines.flatMap((line, index) =>
    index === 0 || MAIL_START_LINE.test(line.text) ? index : [],
  );
  checkLimit('files', starts.length);
  return cutAt(lines, starts).map((part) => {
    const mail = MAIL_START_LINE.test(part[0]!.text) ? readMailHeaders(part) : undefined;
    const sections = mail?.isEncoded ? [] : findSections(part.slice(mail?.lineCount), Boolean(mail), count);
    return {
      lines: part,
      title: mail?.subject,
      isEncodedMail: mail?.isEncoded ?? false,
      sections: sections.length > 0 ? sections : [part],
    };
  });
}

function findSections(lines: PatchSourceLine[], isMail: boolean, count: Count): PatchSourceLine[][] {
  const starts: number[] = [];
  const startSection = (index: number) => {
    count('files');
    starts.push(index);
  };
  // The counts tell a removed line that begins with "-- " from the header of the next file.
  let oldLeft = 0;
  let newLeft = 0;
  let awaitsFileHeaders = false;

  for (const [index, { text }] of lines.entries()) {
    const isInHunk = oldLeft > 0 || newLeft > 0;
    const isDiffLine = DIFF_LINE.test(text);
    const isFileHeader = !isInHunk && text.startsWith('--- ') && lines[index + 1]?.text.startsWith('+++ ');
    const header = parseHunkHeader(text);
    if (isDiffLine || (isFileHeader && !awaitsFileHeaders)) {
      startSection(index);
      oldLeft = newLeft = 0;
      awaitsFileHeaders = isDiffLine;
    } else if (header) {
      count('hunks');
      if (starts.length === 0) startSection(index);
      oldLeft = header.oldLines;
      newLeft = header.newLines;
      awaitsFileHeaders = false;
    } else if (isInHunk) {
      const operation = text[0] ?? ' ';
      if (!' -+'.includes(operation)) continue;
      count('bodyLines');
      if (operation !== '+') oldLeft--;
      if (operation !== '-') newLeft--;
    } else if (isMail && starts.length > 0 && /^-- \r?$/.test(text)) {
      return cutAt(lines.slice(0, index), starts);
    }
  }
  return cutAt(lines, starts);
}

const cutAt = <Item>(items: Item[], starts: number[]) =>
  starts.map((start, index) => items.slice(start, starts[index + 1]));
