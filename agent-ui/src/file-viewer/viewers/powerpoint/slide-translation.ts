import { readableBullet } from '../../paged/symbol-bullets';
import type { XmlTranslation } from '../../zip/translate-part';

const SYMBOL_BULLET =
  /(<a:buFont\s[^<>]*typeface="(?:Wingdings|Symbol)"[^<>]*>(?:<\/a:buFont>)?\s*<a:buChar\s+char=")([^"&])(?=")/g;

export const SLIDE_TRANSLATION: XmlTranslation = {
  parts: /^ppt\/.*\.xml$/,
  translate: (xml) =>
    xml
      // The renderer would then break lines within any word, not only within Chinese text.
      .replace(/\seaLnBrk="[^"]*"/g, '')
      .replace(SYMBOL_BULLET, (_, before: string, symbol: string) => before + readableBullet(symbol)),
};
