import { plainDiffLines } from './plain-diff-lines';

/** The "--- " and "+++ " lines of a file section. The lines of one section share one pair object. */
export type FileHeaders = readonly [string, string];

/** One line of a comparison between two versions of a file. */
export interface VersionDiffLine {
  /** The line without its diff marker and its terminator. */
  content: string;
  kind: 'added' | 'removed' | 'context';
  oldLineNumber?: number;
  newLineNumber?: number;
  /** Where the line stands in the old version, also when it exists only in the new one. */
  oldPosition?: number;
  newPosition?: number;
  filePath?: string;
  fileHeaders?: FileHeaders;
  isNewFile?: boolean;
  isDeletedFile?: boolean;
  noNewlineAtEnd?: boolean;
}

interface Hunk {
  lines: [VersionDiffLine, ...VersionDiffLine[]];
  oldStart: number;
  newStart: number;
  oldCount: number;
  newCount: number;
}

export const hunkHeaderPattern = /^@@\s+-(\d+)(?:,(\d+))?\s+\+(\d+)(?:,(\d+))?\s+@@/;
export const noNewlineMarker = '\\ No newline at end of file';
const diffLineMarkers = { added: '+', removed: '-', context: ' ' } as const;
export const DEFAULT_VERSION_PATH = 'version.md';

/** Writes the lines as a unified diff. The mode `preview` leaves out the markdown marks of a text. */
export function buildVersionDiffText(lines: readonly VersionDiffLine[], mode: string): string {
  const hunks = groupIntoHunks(lines);
  return hunks
    .flatMap((hunk, index) => {
      const previous = hunks[index - 1];
      const continuesFile = previous && isSameFile(previous.lines[0], hunk.lines[0]);
      return [
        ...(continuesFile ? [] : fileHeadersOf(hunk.lines[0])),
        hunkHeader(hunk),
        ...hunkBody(hunk, mode),
      ];
    })
    .map((line) => `${line}\n`)
    .join('');
}

/** Returns a diff that shows the whole file as added. */
export function markdownAsAddedDiff(content: string | undefined, path = DEFAULT_VERSION_PATH): string {
  if (!content) return '';
  const texts = content.split(/\r\n|\n|\r/);
  if (texts.at(-1) === '') texts.pop();
  const lines = texts.map(
    (text, index): VersionDiffLine => ({
      content: text,
      kind: 'added',
      oldPosition: 1,
      newPosition: index + 1,
      newLineNumber: index + 1,
      filePath: path,
      isNewFile: true,
    }),
  );
  return buildVersionDiffText(lines, 'markdown');
}

/** Removes the `@<commit id>` that the server appends to the paths in a diff. */
export function stripCommitIds(lines: readonly VersionDiffLine[]): VersionDiffLine[] {
  const strip = (text: string) => text.replace(/@[0-9a-f]{40}(?=\t|$)/gi, '');
  const stripHeaders = onePairPerKey((headers: FileHeaders) => [strip(headers[0]), strip(headers[1])]);
  return lines.map((line) => ({
    ...line,
    filePath: line.filePath && strip(line.filePath),
    fileHeaders: line.fileHeaders && stripHeaders(line.fileHeaders),
  }));
}

export function asDeletedFileLines(lines: readonly VersionDiffLine[]): VersionDiffLine[] {
  const headersFor = onePairPerKey((path: string) => [`--- ${path}`, '+++ /dev/null']);
  return lines.map((line) => ({ ...line, isDeletedFile: true, fileHeaders: headersFor(pathOf(line)) }));
}

/** Returns the path that a "--- " or "+++ " line names. */
export function diffHeaderPath(header: string): string {
  return header
    .slice(4)
    .split('\t', 1)[0]!
    .replace(/^[ab]\//, '');
}

function groupIntoHunks(lines: readonly VersionDiffLine[]): Hunk[] {
  const hunks: Hunk[] = [];
  for (const line of lines) {
    let hunk = hunks.at(-1);
    const expectedOld = hunk ? hunk.oldStart + hunk.oldCount : 1;
    const expectedNew = hunk ? hunk.newStart + hunk.newCount : 1;
    const oldStart = line.oldPosition ?? line.oldLineNumber ?? expectedOld;
    const newStart = line.newPosition ?? line.newLineNumber ?? expectedNew;
    if (!hunk || !isSameFile(hunk.lines[0], line) || oldStart !== expectedOld || newStart !== expectedNew) {
      hunk = { lines: [line], oldStart, newStart, oldCount: 0, newCount: 0 };
      hunks.push(hunk);
    } else {
      hunk.lines.push(line);
    }
    if (line.kind !== 'added') hunk.oldCount++;
    if (line.kind !== 'removed') hunk.newCount++;
  }
  return hunks;
}

function hunkBody({ lines, oldStart, newStart }: Hunk, mode: string): string[] {
  const startsFile = oldStart <= 1 && newStart <= 1;
  const texts = mode === 'preview' ? plainDiffLines(lines, startsFile) : lines.map(({ content }) => content);
  return lines.flatMap(({ kind, noNewlineAtEnd }, index) => [
    diffLineMarkers[kind] + texts[index],
    ...(noNewlineAtEnd ? [noNewlineMarker] : []),
  ]);
}

const pathOf = (line: VersionDiffLine) => line.filePath ?? DEFAULT_VERSION_PATH;

const isSameFile = (a: VersionDiffLine, b: VersionDiffLine) =>
  pathOf(a) === pathOf(b) && a.fileHeaders === b.fileHeaders;

function fileHeadersOf(line: VersionDiffLine): FileHeaders {
  const name = (isMissing?: boolean) => (isMissing ? '/dev/null' : pathOf(line));
  return line.fileHeaders ?? [`--- ${name(line.isNewFile)}`, `+++ ${name(line.isDeletedFile)}`];
}

function hunkHeader({ oldStart, oldCount, newStart, newCount }: Hunk): string {
  // An empty range names the line before it.
  const range = (start: number, count: number) => `${count === 0 ? start - 1 : start},${count}`;
  return `@@ -${range(oldStart, oldCount)} +${range(newStart, newCount)} @@`;
}

/** Header pairs are compared by identity, so equal keys must give the same object. */
function onePairPerKey<Key>(create: (key: Key) => FileHeaders): (key: Key) => FileHeaders {
  const pairs = new Map<Key, FileHeaders>();
  return (key) => {
    const pair = pairs.get(key) ?? create(key);
    pairs.set(key, pair);
    return pair;
  };
}
