import { crc32 } from '../../zip/crc32';
import type { StoredEntry } from '../../zip/write-stored-zip';

/** The built-in formats of Chinese spreadsheet programs. A file names them by their ids alone. */
const IDS_BY_PATTERN = {
  'yyyy"年"m"月"': [27, 36, 50, 52, 57],
  'm"月"d"日"': [28, 29, 51, 53, 54, 58],
  'm-d-yy': [30],
  'yyyy"年"m"月"d"日"': [31],
  'h"时"mm"分"': [32],
  'h"时"mm"分"ss"秒"': [33],
  '上午/下午h"时"mm"分"': [34, 55],
  '上午/下午h"时"mm"分"ss"秒"': [35, 56],
};

const DEFINITIONS = Object.entries(IDS_BY_PATTERN)
  .flatMap(([pattern, ids]) =>
    ids.map((id) => `<numFmt numFmtId="${id}" formatCode="${pattern.replaceAll('"', '&quot;')}"/>`),
  )
  .join('');

const LIST_START = /<(?:\w+:)?numFmts(?:\s[^<>/]*)?>/;
const STYLES_START = /<(?:\w+:)?styleSheet\b[^<>]*>/;

/**
 * Writes these formats into a workbook's styles, because the reader would show them as US dates.
 * They come first, so that the workbook's own definitions win. Other entries are returned as they are.
 */
export function withChineseDateFormats(entry: StoredEntry): StoredEntry {
  if (entry.name !== 'xl/styles.xml') return entry;
  const styles = new TextDecoder().decode(entry.data);
  const extended = LIST_START.test(styles)
    ? styles.replace(LIST_START, (start) => start + DEFINITIONS)
    : styles.replace(STYLES_START, (start) => `${start}<numFmts>${DEFINITIONS}</numFmts>`);
  if (extended === styles) return entry;
  const data = new TextEncoder().encode(extended);
  return { name: entry.name, data, crc32: crc32(data) };
}
