import type { TokenSegment } from '../../../../syntax/tokenize-to-lines';

/** Offsets in UTF-16 units; the end is excluded. */
export interface Span {
  start: number;
  end: number;
}

export type DiffSide = 'old' | 'new';

/** A line of the patch text. `end` is its line feed, and `fullEnd` the offset after that. */
export interface PatchSourceLine extends Span {
  fullEnd: number;
  text: string;
  number: number;
}

/** One mail of a patch series, or the whole text if it is no series. */
interface PatchPart {
  index: number;
  title?: string;
  sourceSpan: Span;
}

export interface DiffLine {
  id: string;
  kind: 'context' | 'insert' | 'delete';
  /** Without the operation character, but with a final carriage return. */
  text: string;
  oldLine?: number;
  newLine?: number;
  /** Where `text` stands in the patch. */
  patchSpan: Span;
  noNewlineAtEnd?: boolean;
}

export interface DiffHunk {
  id: string;
  header: string;
  sourceSpan: Span;
  oldStart: number;
  newStart: number;
  oldLines: number;
  newLines: number;
  lines: DiffLine[];
}

export type DiffStatus = 'added' | 'deleted' | 'renamed' | 'copied' | 'mode' | 'modified';

/** The section of one file. */
export interface DiffEntry {
  id: string;
  partIndex: number;
  entryIndex: number;
  kind: 'text' | 'metadata' | 'binary' | 'combined' | 'source-only';
  status: DiffStatus;
  sourceSpan: Span;
  /** The lines before the first hunk. */
  rawHeaders: string[];
  hunks: DiffHunk[];
  /** Why the section is shown as patch source. */
  diagnostic?: 'unsupported' | 'mail' | 'combined' | 'invalid' | 'binary';
  oldPath?: string;
  newPath?: string;
  oldMode?: string;
  newMode?: string;
  additions?: number;
  deletions?: number;
}

/** The syntax tokens and the changes within lines of one entry, by line id. */
export interface EntryPresentation {
  oldTokens: Map<string, TokenSegment[]>;
  newTokens: Map<string, TokenSegment[]>;
  edits: Map<string, Span[]>;
  /** Some changed lines have no `edits`, because finding them was too costly. */
  skipped: boolean;
}

export interface DiffDocument {
  /** A hash of `rawText`. Every id begins with it, and an anchor holds only for it. */
  revision: string;
  rawText: string;
  sourceLines: PatchSourceLine[];
  parts: PatchPart[];
  entries: DiffEntry[];
  /** A cache, and the only part of a document that changes. */
  presentations: Map<string, EntryPresentation>;
}

export const entryLines = (entry: DiffEntry) => entry.hunks.flatMap((hunk) => hunk.lines);

export const lineNumberOn = (line: DiffLine, side: DiffSide) =>
  side === 'old' ? line.oldLine : line.newLine;

export const spanContains = ({ start, end }: Span, offset: number) => start <= offset && offset < end;
