import { isAtLineStart, isInsideCode } from '@ui-base/markdown/is-inside-code';

export type TrailerFileKind = 'markdown' | 'yaml' | 'text';

// The characters that the server's language counts as white space.
const SPACE = String.raw`\t-\r\x1c-\x20\x85\xa0\u1680\u2000-\u200a\u2028\u2029\u202f\u205f\u3000`;
const OPENER = new RegExp(String.raw`<!--[${SPACE}]*MEMORY_FIELDS(?![\p{L}\p{N}_])`, 'gu');
const SPACE_CHARACTER = new RegExp(`[${SPACE}]`);
const CLOSER = '-->';

export function trailerFileKind(name: string): TrailerFileKind {
  if (/\.md$/i.test(name)) return 'markdown';
  return /\.ya?ml$/i.test(name) ? 'yaml' : 'text';
}

/** Removes the comments at the end of a memory file in which the server keeps its own fields. */
export async function stripMemoryFields(text: string, kind: TrailerFileKind): Promise<string> {
  const lastVisible = trimSpace(text).length;
  for (const { index: start } of text.matchAll(OPENER)) {
    const closer = text.indexOf(CLOSER, start);
    const end = closer + CLOSER.length;
    const endsText = closer < 0 ? kind === 'markdown' && isAtLineStart(text, start) : end === lastVisible;
    if (endsText && !(await isContent(text, kind, start, end))) {
      return stripMemoryFields(trimSpace(text.slice(0, start)), kind);
    }
  }
  return text;
}

/** Whether the comment is part of what the file says: an example in code, or a YAML value. */
async function isContent(text: string, kind: TrailerFileKind, start: number, end: number): Promise<boolean> {
  if (kind !== 'yaml') return isInsideCode(text, start);
  const { isInsideYamlScalar } = await import('./is-inside-yaml-scalar');
  return isInsideYamlScalar(text, start, end);
}

function trimSpace(text: string): string {
  let end = text.length;
  while (end > 0 && SPACE_CHARACTER.test(text.charAt(end - 1))) end--;
  return text.slice(0, end);
}
