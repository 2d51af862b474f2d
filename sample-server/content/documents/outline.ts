/** A block of a document, parsed from a subset of markdown. */
export type Block =
  | { kind: 'heading'; level: number; text: string }
  | { kind: 'paragraph' | 'quote'; text: string }
  | { kind: 'item'; text: string /** Of a numbered list. */; number?: number }
  | { kind: 'table'; rows: string[][] }
  | { kind: 'picture'; path: string; title: string }
  | { kind: 'break' };

export interface Run {
  text: string;
  bold: boolean;
  italic: boolean;
}

/**
 * Blank lines separate blocks, so a list or table has to stand without blank lines inside it to
 * remain one block.
 */
export function readOutline(markdown: string): Block[] {
  return markdown
    .split(/\n{2,}/)
    .filter((part) => part.trim() !== '')
    .flatMap((part) => readPart(part.trim()));
}

/**
 * The tests run from most to least specific, and whatever matches none of them becomes a paragraph
 * with its lines joined by spaces.
 */
function readPart(part: string): Block[] {
  if (part === '---') return [{ kind: 'break' }];
  const lines = part.split('\n');
  if (part.startsWith('|')) {
    // Drops the `| --- | --- |` line under the table head, which holds no cells to show.
    const rows = lines.filter((line) => !/^\|[\s:|-]+\|$/.test(line));
    return [
      {
        kind: 'table',
        rows: rows.map((row) =>
          row
            .slice(1, -1)
            .split('|')
            .map((cell) => cell.trim()),
        ),
      },
    ];
  }
  if (/^(-|\d+\.) /.test(part)) return lines.map(readItem);
  const picture = /^!\[(.*)\]\((.*)\)$/.exec(part);
  if (picture) return [{ kind: 'picture', title: picture[1]!, path: picture[2]! }];
  const heading = /^(#+) (.*)$/.exec(part);
  if (heading) return [{ kind: 'heading', level: heading[1]!.length, text: heading[2]! }];
  if (part.startsWith('> ')) return [{ kind: 'quote', text: part.slice(2) }];
  return [{ kind: 'paragraph', text: lines.join(' ') }];
}

function readItem(line: string): Block {
  // "3. Pay" parses to 3, while "- Pay" gives NaN, which fails `> 0` and leaves `number` out.
  const number = Number.parseInt(line, 10);
  const text = line.replace(/^(-|\d+\.) /, '');
  return number > 0 ? { kind: 'item', text, number } : { kind: 'item', text };
}

/** Splits at `**bold**` and `*italic*`. */
export function runsOf(text: string): Run[] {
  // The capturing group makes `split` keep the marked pieces: "a **b** c" gives "a ", "**b**" and
  // " c". The bold pattern comes first, or its asterisks would be taken for italics.
  return text
    .split(/(\*\*.+?\*\*|\*.+?\*)/)
    .filter((piece) => piece !== '')
    .map((piece) => {
      const bold = piece.startsWith('**');
      const italic = !bold && piece.startsWith('*');
      return { text: piece.replace(/^\*+|\*+$/g, ''), bold, italic };
    });
}
