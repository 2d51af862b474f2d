import { disarmContent } from '../../paged/disarm-content';
import { styleSheetOf } from './document-styles';
import type { PreparedWord } from './prepare-word';
import type { ShadowContent } from './shadow-content';
import readingStyles from './word-reading.css?inline';

/** Converts the document into plain, flowing HTML. Throws if that lacks the document's content. */
export async function renderReading({ blob, sourceText }: PreparedWord): Promise<ShadowContent> {
  const [{ default: mammoth }, { default: purifier }, arrayBuffer] = await Promise.all([
    import('mammoth'),
    import('dompurify'),
    blob.arrayBuffer(),
  ]);
  // A style map inside the file could make the converter write any element.
  const { value: html } = await mammoth.convertToHtml({ arrayBuffer }, { includeEmbeddedStyleMap: false });
  const fragment = purifier.sanitize(html, { RETURN_DOM_FRAGMENT: true }) ?? new DocumentFragment();
  disarmContent(fragment);
  if (sourceText && !fragment.textContent.trim() && !fragment.querySelector('img, table')) {
    throw new Error('The document has no readable content.');
  }
  const root = document.createElement('article');
  root.append(fragment);
  return { root, sheets: [styleSheetOf(readingStyles)] };
}
