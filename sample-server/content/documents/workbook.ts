/*
 * Writes sheets of cells as a spreadsheet archive. workbook names the sheets by position and lists
 * them in the content types, the relationships and the workbook part; drawSheet then turns each
 * into rows, and drawCell draws the cells at addresses from cellName. Formats rest on a shared
 * order: drawCell writes a position derived from FORMATS, which readers look up in the `cellXfs`
 * of STYLES. Text is stored in the cells themselves, so the archive has no part for shared
 * strings.
 */
import { contentTypes, escapeXml, OFFICE_RELATIONSHIPS, part, relationships } from './office';
import { zip } from './zip';

export interface Sheet {
  name: string;
  /** Widths in characters. */
  columns: number[];
  /**
   * A cell's position gives its address, so a gap needs an empty string to hold its place.
   */
  rows: Cell[][];
  /** Ranges such as `A1:D1`. */
  merged?: string[];
}

export type Cell = string | number | StyledCell;
interface StyledCell {
  value: string | number;
  /** The cell's value is the cached result, shown by readers that don't calculate. */
  formula?: string;
  format?: Format;
}
type Format = 'title' | 'head' | 'money' | 'share' | 'day' | 'total';

const TITLE_HEIGHT = ' ht="26" customHeight="1"';
const MAIN = 'http://schemas.openxmlformats.org/spreadsheetml/2006/main';

export function workbook(sheets: Sheet[]): Uint8Array {
  // Serves as part name and relationship id alike, independent of the title that the sheet shows.
  const names = sheets.map((_, index) => `sheet${index + 1}`);
  return zip([
    contentTypes({
      'xl/workbook.xml': 'spreadsheetml.sheet.main',
      'xl/styles.xml': 'spreadsheetml.styles',
      ...Object.fromEntries(names.map((name) => [`xl/worksheets/${name}.xml`, 'spreadsheetml.worksheet'])),
    }),
    relationships('_rels/.rels', { main: ['officeDocument', 'xl/workbook.xml'] }),
    relationships('xl/_rels/workbook.xml.rels', {
      styles: ['styles', 'styles.xml'],
      ...Object.fromEntries(names.map((name) => [name, ['worksheet', `worksheets/${name}.xml`]])),
    }),
    part(
      'xl/workbook.xml',
      `<workbook xmlns="${MAIN}" xmlns:r="${OFFICE_RELATIONSHIPS}"><sheets>` +
        sheets
          .map(
            ({ name }, index) =>
              `<sheet name="${escapeXml(name)}" sheetId="${index + 1}" r:id="${names[index]}"/>`,
          )
          .join('') +
        '</sheets></workbook>',
    ),
    part('xl/styles.xml', STYLES),
    ...sheets.map((sheet, index) => part(`xl/worksheets/${names[index]}.xml`, drawSheet(sheet))),
  ]);
}

/** Converts a date to a spreadsheet serial number, counted from 30 December 1899. */
export const dayNumber = (date: Date) => Math.floor(date.getTime() / 86_400_000) + 25_569;

function drawSheet({ columns, rows, merged = [] }: Sheet): string {
  const widths = columns.map(
    (width, index) => `<col min="${index + 1}" max="${index + 1}" width="${width}" customWidth="1"/>`,
  );
  const drawn = rows.map((row, r) => {
    // One title cell is enough to make the whole row taller.
    const height = row.some((cell) => typeof cell === 'object' && cell.format === 'title')
      ? TITLE_HEIGHT
      : '';
    return `<row r="${r + 1}"${height}>${row.map((cell, c) => drawCell(cell, cellName(r, c))).join('')}</row>`;
  });
  const merges = merged.map((range) => `<mergeCell ref="${range}"/>`).join('');
  // The schema wants columns, rows and merges in this order. Without merges the empty string stops
  // `&&`, so no empty `mergeCells` is written.
  return (
    `<worksheet xmlns="${MAIN}"><cols>${widths.join('')}</cols><sheetData>${drawn.join('')}</sheetData>` +
    `${merges && `<mergeCells count="${merged.length}">${merges}</mergeCells>`}</worksheet>`
  );
}

/**
 * Both numbers count from 0: row 4, column 2 is `C5`. The single letter covers columns 0 to 25.
 */
export const cellName = (row: number, column: number) => `${String.fromCharCode(65 + column)}${row + 1}`;

function drawCell(cell: Cell, name: string): string {
  const { value, formula, format } = typeof cell === 'object' ? cell : ({ value: cell } as StyledCell);
  // An empty cell with a format is still drawn, so that its fill shows.
  if (value === '' && !format) return '';
  // Style 0 is the plain one, so `money`, at index 2, becomes style 3.
  const style = format ? ` s="${FORMATS.indexOf(format) + 1}"` : '';
  // Strings return here, so a formula is written only beside a number.
  if (typeof value === 'string') {
    return `<c r="${name}"${style} t="inlineStr"><is><t>${escapeXml(value)}</t></is></c>`;
  }
  return `<c r="${name}"${style}>${formula ? `<f>${escapeXml(formula)}</f>` : ''}<v>${value}</v></c>`;
}

// The order is that of `cellXfs` below, after the plain style.
const FORMATS: Format[] = ['title', 'head', 'money', 'share', 'day', 'total'];
const xf = (numberFormat: number, font: number, fill: number, alignment = '') =>
  `<xf numFmtId="${numberFormat}" fontId="${font}" fillId="${fill}" borderId="0" xfId="0" applyNumberFormat="1" ` +
  `applyFont="1" applyFill="1"${alignment && ' applyAlignment="1"'}>${alignment}</xf>`;
/**
 * The first two formats are built into spreadsheets; custom ids start at 164 and are declared in
 * `numFmts`.
 */
const [PLAIN, MONEY, SHARE, DAY] = [0, 4, 164, 165];
/**
 * The fonts are regular, bold and title. Spreadsheet programs reserve the first two fills, so the
 * one for heads and totals is number 2. A new format needs an entry at the matching place in both
 * FORMATS and `cellXfs`, and a higher count.
 */
const STYLES =
  `<styleSheet xmlns="${MAIN}"><numFmts count="2"><numFmt numFmtId="${SHARE}" formatCode="0.0%"/>` +
  `<numFmt numFmtId="${DAY}" formatCode="yyyy-mm-dd"/></numFmts>` +
  '<fonts count="3"><font><sz val="11"/><name val="Arial"/></font><font><b/><sz val="11"/><name val="Arial"/></font>' +
  '<font><b/><sz val="15"/><color rgb="FF155A7D"/><name val="Arial"/></font></fonts>' +
  '<fills count="3"><fill><patternFill patternType="none"/></fill><fill><patternFill patternType="gray125"/></fill>' +
  '<fill><patternFill patternType="solid"><fgColor rgb="FFEEF0F4"/></patternFill></fill></fills>' +
  '<borders count="1"><border/></borders><cellStyleXfs count="1"><xf/></cellStyleXfs>' +
  `<cellXfs count="7">${xf(PLAIN, 0, 0)}${xf(PLAIN, 2, 0)}${xf(PLAIN, 1, 2, '<alignment horizontal="center"/>')}` +
  `${xf(MONEY, 0, 0)}${xf(SHARE, 0, 0)}${xf(DAY, 0, 0)}${xf(MONEY, 1, 2)}</cellXfs></styleSheet>`;
