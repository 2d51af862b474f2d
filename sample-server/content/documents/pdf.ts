/*
 * Turns parsed blocks into a complete PDF in memory, writing the format by hand. `pdfDocument`
 * draws the blocks in order onto one `Paper`, which collects drawing operations per page along
 * with the bookmarks, and `assemble` then numbers the objects and adds the cross-reference table.
 * The shared state is the paper's `y`, the baseline of the next line measured from the bottom of
 * the page, which drawing lowers step by step. Only a break block starts a new page, so the blocks
 * between two breaks have to fit on one.
 */
import type { Block } from './outline';

const PAGE = { width: 595, height: 842, margin: 64 };
const TEXT_WIDTH = PAGE.width - 2 * PAGE.margin;
const TEXT_SIZE = 11;
// Widths of the characters from space to "~" in thousandths of the size, as the format defines Helvetica.
const WIDTHS = [
  278, 278, 355, 556, 556, 889, 667, 191, 333, 333, 389, 584, 278, 333, 278, 278, 556, 556, 556, 556, 556,
  556, 556, 556, 556, 556, 278, 278, 584, 584, 584, 556, 1015, 667, 667, 722, 722, 667, 611, 778, 722, 278,
  500, 667, 556, 833, 722, 778, 667, 778, 722, 667, 611, 722, 667, 944, 667, 667, 611, 278, 278, 278, 469,
  556, 333, 556, 556, 500, 556, 556, 278, 556, 556, 222, 222, 500, 222, 833, 556, 556, 556, 556, 333, 500,
  278, 556, 500, 722, 500, 500, 500, 334, 260, 334, 584,
];
/**
 * The bullet's code in WinAnsiEncoding, which both fonts declare. It has to be a single byte
 * because the file is written as latin1.
 */
const BULLET = '\x95';
const COLOURS = {
  text: '0.11 0.12 0.17',
  sea: '0.08 0.35 0.49',
  line: '0.77 0.80 0.84',
  lamp: '1 0.84 0.45',
};

interface Bookmark {
  title: string;
  page: number;
  y: number;
}

/** Builds a PDF with bookmarks. It uses the standard fonts, so it supports Latin text only. */
export function pdfDocument(title: string, blocks: Block[]): Buffer {
  const paper = new Paper();
  for (const block of blocks) drawBlock(paper, block);
  return assemble(title, paper);
}

/** Lays out pages from the top down. Lengths are in points. */
class Paper {
  readonly pages: string[][] = [[]];
  readonly bookmarks: Bookmark[] = [];
  y = PAGE.height - PAGE.margin;

  turnOver(): void {
    this.pages.push([]);
    this.y = PAGE.height - PAGE.margin;
  }

  bookmark(title: string, height: number): void {
    this.bookmarks.push({ title, page: this.pages.length - 1, y: this.y + height });
  }

  /**
   * Leaves `y` alone, so a list marker and the first line of its text can share a baseline. F1 and
   * F2 are the names each page's resources give the regular and bold fonts.
   */
  text(text: string, indent: number, { size = TEXT_SIZE, bold = false, colour = COLOURS.text } = {}): void {
    const place = `${PAGE.margin + indent} ${this.y} Td`;
    this.#draw(`BT /${bold ? 'F2' : 'F1'} ${size} Tf ${colour} rg ${place} (${escapeText(text)}) Tj ET`);
  }

  lines(text: string, indent: number): void {
    for (const line of wrap(text, TEXT_WIDTH - indent)) {
      this.text(line, indent);
      this.y -= TEXT_SIZE * 1.5;
    }
  }

  bar(bottom: number, width: number, height: number, colour: string): void {
    this.#draw(`${colour} rg ${PAGE.margin} ${bottom} ${width} ${height} re f`);
  }

  #draw(operation: string): void {
    this.pages.at(-1)!.push(operation);
  }
}

function drawBlock(paper: Paper, block: Block): void {
  switch (block.kind) {
    case 'break':
      paper.turnOver();
      break;
    case 'heading': {
      const size = block.level === 1 ? 26 : 16;
      paper.y -= 11;
      // The bookmark points one text size above the baseline, so that jumping to it shows the
      // whole heading.
      paper.bookmark(block.text, size);
      paper.text(block.text, 0, { size, bold: true, colour: COLOURS.sea });
      paper.y -= size * 1.4;
      break;
    }
    case 'item':
      paper.text(block.number ? `${block.number}.` : BULLET, 4, { bold: true, colour: COLOURS.sea });
      paper.lines(block.text, 22);
      break;
    case 'quote': {
      const top = paper.y + 12;
      paper.lines(block.text, 16);
      // The height is known only after the text is wrapped. Two lines lower `y` by 33, so the bar
      // is 33 points high and ends 12 above the next baseline.
      paper.bar(paper.y + 12, 3, top - paper.y - 12, COLOURS.lamp);
      paper.y -= 8;
      break;
    }
    case 'table':
      for (const [index, row] of block.rows.entries()) {
        for (const [column, cell] of row.entries()) {
          // Columns share the 467 points evenly and cells are not wrapped, so a cell's text has to
          // fit its share.
          paper.text(cell, (column * TEXT_WIDTH) / row.length, { bold: index === 0 });
        }
        paper.bar(paper.y - 7, TEXT_WIDTH, 0.7, COLOURS.line);
        paper.y -= 22;
      }
      paper.y -= 6;
      break;
    case 'paragraph':
      paper.lines(block.text, 0);
      paper.y -= 6;
  }
}

const CATALOG = 1;
const PAGES = 2;
const OUTLINES = 3;
const INFO = 4;
const REGULAR = 5;
const BOLD = 6;
const FIRST_FREE = 7;

function assemble(title: string, { pages, bookmarks }: Paper): Buffer {
  // Every page takes two objects, the page and then its content, with the bookmarks after them.
  // With two pages, the pages are 7 and 9, their contents 8 and 10, and the first bookmark is 11.
  const pageId = (index: number) => FIRST_FREE + 2 * index;
  const bookmarkId = (index: number) => FIRST_FREE + 2 * pages.length + index;
  const font = (name: string) =>
    `<< /Type /Font /Subtype /Type1 /BaseFont /${name} /Encoding /WinAnsiEncoding >>`;
  // An object's number is its position in this array plus one, so the first six must stay in the
  // order of the constants above.
  const objects = [
    `<< /Type /Catalog /Pages ${PAGES} 0 R /Outlines ${OUTLINES} 0 R >>`,
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, index) => `${pageId(index)} 0 R`).join(' ')}] >>`,
    `<< /Type /Outlines /First ${bookmarkId(0)} 0 R /Last ${bookmarkId(bookmarks.length - 1)} 0 R /Count ${bookmarks.length} >>`,
    `<< /Title (${escapeText(title)}) >>`,
    font('Helvetica'),
    font('Helvetica-Bold'),
    ...pages.flatMap((operations, index) => {
      const drawn = operations.join('\n');
      return [
        `<< /Type /Page /Parent ${PAGES} 0 R /MediaBox [0 0 ${PAGE.width} ${PAGE.height}] ` +
          `/Resources << /Font << /F1 ${REGULAR} 0 R /F2 ${BOLD} 0 R >> >> /Contents ${pageId(index) + 1} 0 R >>`,
        `<< /Length ${Buffer.byteLength(drawn, 'latin1')} >>\nstream\n${drawn}\nendstream`,
      ];
    }),
    ...bookmarks.map((bookmark, index) => {
      const previous = index > 0 ? `/Prev ${bookmarkId(index - 1)} 0 R ` : '';
      const next = index < bookmarks.length - 1 ? `/Next ${bookmarkId(index + 1)} 0 R ` : '';
      const target = `[${pageId(bookmark.page)} 0 R /XYZ 0 ${bookmark.y} 0]`;
      return `<< /Title (${escapeText(bookmark.title)}) /Parent ${OUTLINES} 0 R ${previous}${next}/Dest ${target} >>`;
    }),
  ];

  let text = '%PDF-1.4\n%\xe2\xe3\xcf\xd3\n';
  const offsets = objects.map((object, index) => {
    // Length in characters equals the offset in bytes because the text is encoded as latin1 at the
    // end. Each table entry must be exactly 20 bytes, hence the padding and the space before the
    // line break.
    const offset = text.length;
    text += `${index + 1} 0 obj\n${object}\nendobj\n`;
    return `${String(offset).padStart(10, '0')} 00000 n \n`;
  });
  const size = objects.length + 1;
  const table = `xref\n0 ${size}\n0000000000 65535 f \n${offsets.join('')}`;
  const trailer = `trailer\n<< /Size ${size} /Root ${CATALOG} 0 R /Info ${INFO} 0 R >>\nstartxref\n${text.length}\n%%EOF\n`;
  return Buffer.from(text + table + trailer, 'latin1');
}

function wrap(text: string, width: number): string[] {
  const lines = [''];
  // Asterisks are removed because the text is drawn in one font and the markers would otherwise be
  // printed.
  for (const word of text.replaceAll('*', '').split(' ')) {
    const longer = lines.at(-1) ? `${lines.at(-1)} ${word}` : word;
    if (widthOf(longer) > width) lines.push(word);
    else lines[lines.length - 1] = longer;
  }
  return lines;
}

/**
 * Characters outside the table count as 556, the width of a digit.
 */
const widthOf = (text: string) =>
  ([...text].reduce((sum, letter) => sum + (WIDTHS[letter.charCodeAt(0) - 32] ?? 556), 0) * TEXT_SIZE) / 1000;

const escapeText = (text: string) => text.replace(/[\\()]/g, '\\$&');
