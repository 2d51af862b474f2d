/** A field has a code, such as `PAGE`, and then the result that the file has stored. */
interface Field {
  code: string;
  /** Whether the text that follows is shown. The code isn't, nor is the result if it depends on the page. */
  isShown: boolean;
}

const HEADER_OR_FOOTER = /<\/w:(?:hdr|ftr)>/;
/** Matches a mark that begins, divides or ends a field, a piece of its code, or a text. */
const FIELD_PART =
  /<w:fldChar [^<>]*?"(begin|separate|end)"|<w:instrText[^<>]*>([^<]*)|(?<=<w:t(?: [^<>]*)?>)[^<]+/g;
const FIELD_TAGS = /<w:fldChar [^<>]*(?:\/>|>\s*<\/w:fldChar>)|<w:instrText[^<>]*>[^<]*<\/w:instrText>/g;
/** Matches the code of a page number, and one that contained a page number, such as `= { PAGE } - 1`. */
const PAGE_CODE = /^\s*(?:PAGE|NUMPAGES|SECTIONPAGES)\b|…/i;

/**
 * Writes "…" for the page numbers in a header or footer. The renderer would show the number that the file has stored
 * on every page, or none.
 */
export function leaveOutPageNumbers(xml: string): string {
  if (!HEADER_OR_FOOTER.test(xml)) return xml;
  // The fields around the current place, the innermost last.
  const fields: Field[] = [];
  const source = expandSimpleFields(xml);
  const replaced = source.replace(FIELD_PART, (part: string, mark?: string, code?: string) => {
    const field = fields.at(-1);
    const outer = fields.at(-2);
    switch (mark) {
      case 'begin':
        fields.push({ code: '', isShown: false });
        return part;
      case 'separate':
        if (field) field.isShown = (!outer || outer.isShown) && !PAGE_CODE.test(field.code);
        return part;
      case 'end':
        fields.pop();
        if (!field || !PAGE_CODE.test(field.code)) return part;
        if (!outer || outer.isShown) return `<w:t>…</w:t>${part}`;
        outer.code += '…';
        return part;
    }
    if (!field) return part;
    if (code === undefined) return field.isShown ? part : '';
    field.code += code;
    return part;
  });
  // The renderer leaves out a run that has a part of a field in it, with any text beside that.
  return replaced.replace(FIELD_TAGS, '');
}

/** Writes each field that is a single element as one with marks. */
function expandSimpleFields(xml: string): string {
  const mark = (type: string) => `<w:r><w:fldChar w:fldCharType="${type}"/></w:r>`;
  return xml
    .replace(/<w:fldSimple [^<>]*>/g, (tag) => {
      const code = /w:instr="([^"]*)"/.exec(tag)?.[1] ?? '';
      const start = `${mark('begin')}<w:r><w:instrText>${code}</w:instrText></w:r>${mark('separate')}`;
      return tag.endsWith('/>') ? start + mark('end') : start;
    })
    .replaceAll('</w:fldSimple>', mark('end'));
}
