import { findFences } from '../../../chat/markdown/pipeline/source/fence-scanner';

/** One line of a hunk. */
export interface DiffLineText {
  content: string;
  kind: 'added' | 'removed' | 'context';
}

const INDENTED = /^(?: {4}|\t)/;
const LIST_ITEM = /^ {0,3}(?:[-+*]|\d+[.)])\s/;
const BARE_FENCE = /^[ \t>]*(?:`{3,}|~{3,})[ \t]*$/m;

/**
 * Returns the lines of a hunk without their markdown marks. Marks stay inside code, and where they are all
 * that a change is about. `startsFile` tells whether the hunk begins with the first line of the file.
 */
export function plainDiffLines(lines: readonly DiffLineText[], startsFile: boolean): string[] {
  const code = new Set([
    ...codeLines(
      lines.filter(({ kind }) => kind !== 'added'),
      startsFile,
    ),
    ...codeLines(
      lines.filter(({ kind }) => kind !== 'removed'),
      startsFile,
    ),
  ]);
  const plain = lines.map((line) => (code.has(line) ? line.content : plainHeadingText(line.content)));
  const ambiguous = linesThatReadAlike(lines, plain);
  return lines.map(({ content }, index) => (ambiguous.has(index) ? content : plain[index]!));
}

/** Returns a markdown line without its heading mark, or else without its list, bold and code marks. */
export function plainHeadingText(text: string): string {
  const heading = /^#{1,6}\s+/.exec(text);
  if (heading) return text.slice(heading[0].length);
  return text
    .replace(/^[-*]\s+/, '')
    .replace(/\*\*(.+?)\*\*/g, '$1')
    .replace(/`([^`]+)`/g, '$1');
}

/** Finds removed and added lines that stand side by side and have the same plain text. */
function linesThatReadAlike(lines: readonly DiffLineText[], plain: readonly string[]): Set<number> {
  const alike = new Set<number>();
  let removed = new Map<string, number[]>();
  lines.forEach(({ kind }, index) => {
    const text = plain[index]!;
    if (kind === 'context') removed = new Map();
    if (kind === 'removed') removed.set(text, [...(removed.get(text) ?? []), index]);
    if (kind === 'added' && removed.has(text))
      for (const each of [index, ...removed.get(text)!]) alike.add(each);
  });
  return alike;
}

/** Returns the lines of one version that are code. */
function codeLines(lines: readonly DiffLineText[], startsFile: boolean): DiffLineText[] {
  const text = lines.map(({ content }) => `${content}\n`).join('');
  const fences = findFences(text);
  // A bare fence in the middle of a file may open a block as well as close one.
  if (!startsFile && fences[0] && BARE_FENCE.test(text.slice(fences[0].start).split('\n', 1)[0]!))
    return [...lines];

  let offset = 0;
  let inList = false;
  let afterBlank = true;
  let inIndentedCode = false;
  return lines.filter(({ content }) => {
    const start = offset;
    offset += content.length + 1;
    while (fences[0] && fences[0].end <= start) fences.shift();
    if (fences[0] && fences[0].start <= start) return true;
    if (content.trim() === '') {
      afterBlank = true;
      return inIndentedCode;
    }
    const isIndented = INDENTED.test(content);
    inIndentedCode = isIndented && !inList && (afterBlank || inIndentedCode);
    if (!isIndented) inList = LIST_ITEM.test(content) || (inList && (!afterBlank || /^\s/.test(content)));
    afterBlank = false;
    return inIndentedCode;
  });
}
