import {
  DEFAULT_VERSION_PATH,
  diffHeaderPath,
  type FileHeaders,
  hunkHeaderPattern,
  noNewlineMarker,
  type VersionDiffLine,
} from '@agent-ui/file-viewer/viewers/diff/version-diff-text';

type FileSection = Pick<VersionDiffLine, 'filePath' | 'fileHeaders' | 'isNewFile'>;

/** The next line's position in both texts, and how many lines the hunk still expects of each. */
interface Cursor {
  oldPosition: number;
  newPosition: number;
  oldRemaining: number;
  newRemaining: number;
}

const NULL_PATH = '/dev/null';
const UNNAMED_FILE: FileSection = { filePath: DEFAULT_VERSION_PATH };

/** Parses a unified diff into its body lines. A text without any hunk header is all body. */
export function parseUnifiedDiffLines(diffText: string | undefined): VersionDiffLine[] {
  if (!diffText) return [];
  const texts = diffText.split(/\r?\n/);
  if (texts.at(-1) === '') texts.pop();
  const hasHunks = texts.some((text) => hunkHeaderPattern.test(text));

  const lines: VersionDiffLine[] = [];
  let cursor: Cursor = { oldPosition: 1, newPosition: 1, oldRemaining: 0, newRemaining: 0 };
  let file = UNNAMED_FILE;
  let isInHunk = !hasHunks;
  let last: VersionDiffLine | undefined;

  for (let index = 0; index < texts.length; index++) {
    const text = texts[index]!;
    const next = texts[index + 1];
    const hunkStart = parseHunkHeader(text);
    // While a hunk expects more lines, "--- " is a removed line that begins with two dashes.
    const canStartFile = !isInHunk || (cursor.oldRemaining <= 0 && cursor.newRemaining <= 0);

    if (hunkStart) {
      cursor = hunkStart;
      isInHunk = true;
      last = undefined;
    } else if (text.startsWith('diff --git ')) {
      file = UNNAMED_FILE;
      isInHunk = !hasHunks;
      last = undefined;
    } else if (canStartFile && text.startsWith('--- ') && next?.startsWith('+++ ')) {
      file = fileSectionOf([text, next]);
      last = undefined;
      index++;
    } else if (text === noNewlineMarker) {
      if (last) last.noNewlineAtEnd = true;
    } else if (isInHunk) {
      last = { ...readBodyLine(text, cursor), ...file };
      lines.push(last);
    }
  }
  return lines;
}

function parseHunkHeader(text: string): Cursor | undefined {
  const match = hunkHeaderPattern.exec(text);
  if (!match) return undefined;
  const oldRemaining = Number(match[2] ?? 1);
  const newRemaining = Number(match[4] ?? 1);
  // An empty range names the line before it.
  const oldPosition = Number(match[1]) + (oldRemaining === 0 ? 1 : 0);
  const newPosition = Number(match[3]) + (newRemaining === 0 ? 1 : 0);
  return { oldPosition, newPosition, oldRemaining, newRemaining };
}

function fileSectionOf(fileHeaders: FileHeaders): FileSection {
  const [oldPath, newPath] = fileHeaders.map(diffHeaderPath);
  return {
    fileHeaders,
    filePath: newPath === NULL_PATH ? oldPath : newPath,
    isNewFile: oldPath === NULL_PATH || undefined,
  };
}

/** Returns the line at the cursor, and advances the cursor past it. */
function readBodyLine(text: string, cursor: Cursor): VersionDiffLine {
  const line: VersionDiffLine = {
    kind: text.startsWith('+') ? 'added' : text.startsWith('-') ? 'removed' : 'context',
    content: text.replace(/^[-+ ]/, ''),
    oldPosition: cursor.oldPosition,
    newPosition: cursor.newPosition,
  };
  if (line.kind !== 'added') {
    line.oldLineNumber = cursor.oldPosition++;
    cursor.oldRemaining--;
  }
  if (line.kind !== 'removed') {
    line.newLineNumber = cursor.newPosition++;
    cursor.newRemaining--;
  }
  return line;
}
