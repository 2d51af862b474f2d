import type { XmlTranslation } from '../../zip/translate-part';

/** The built-in formats as Chinese spreadsheet programs show them. A file names them by their ids alone. */
const IDS_BY_PATTERN = {
  'yyyy/m/d': [14],
  'yyyy/m/d h:mm': [22],
  'mm:ss.0': [47],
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
 * They come first, so that the workbook's own definitions win.
 */
export const CHINESE_DATE_FORMATS: XmlTranslation = {
  parts: /(^|\/)styles\.xml$/,
  translate: (styles) =>
    LIST_START.test(styles)
      ? styles.replace(LIST_START, (start) => start + DEFINITIONS)
      : styles.replace(STYLES_START, (start) => `${start}<numFmts>${DEFINITIONS}</numFmts>`),
};
