import { loadsResource } from '../../paged/disarm-content';

export function styleSheetOf(css: string): CSSStyleSheet {
  const sheet = new CSSStyleSheet();
  sheet.replaceSync(css);
  return sheet;
}

/**
 * Returns the renderer's styles without the rules that reach outside the document. The renderer copies
 * values from the file into its CSS unescaped, so a file can write any rule it likes.
 */
export function confinedStyleSheet(css: string): CSSStyleSheet {
  const rules = [...styleSheetOf(css).cssRules]
    .filter((rule) => rule instanceof CSSStyleRule)
    .map((rule) => rule.cssText)
    .filter((text) => !text.includes(':host') && !loadsResource(text));
  return styleSheetOf(rules.join('\n'));
}
