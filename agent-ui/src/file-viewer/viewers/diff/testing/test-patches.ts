import { parseDiffDocument } from '../patch/prepare-diff';

export const parseLines = (...lines: string[]) =>
  parseDiffDocument(lines.map((line) => `${line}\n`).join(''), new AbortController().signal);

export const FILE_HEADERS = ['--- a.txt', '+++ a.txt'];

/** Two lines are replaced by three, and a second hunk follows after a gap. */
export const TWO_HUNKS = [
  ...FILE_HEADERS,
  '@@ -1,3 +1,4 @@',
  ' keep',
  '-old one',
  '-old two',
  '+new one',
  '+new two',
  '+new a.b',
  '@@ -9 +10 @@',
  '-last',
  '\\ No newline at end of file',
  '+last',
];
