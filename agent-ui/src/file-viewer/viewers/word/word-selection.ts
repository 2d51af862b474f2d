import { collapseWhiteSpace } from '@shared/collapse-white-space';
import { elementOf, rangeClientRects } from '../../annotations/dom-text';
import type { ViewerSelection } from '../../viewer-selection';

export type WordViewMode = 'layout' | 'reading';

const HEADINGS = 'h1, h2, h3, h4, h5, h6';
const BLOCKS = `p, li, blockquote, pre, td, th, ${HEADINGS}`;

let hasWarned = false;

export function describeWordSelection(range: Range, viewMode: WordViewMode): ViewerSelection | null {
  const text = collapseWhiteSpace(range.toString());
  if (!text) return null;
  warnOnce();
  const rects = rangeClientRects(range);
  return {
    fileType: 'word',
    viewMode,
    anchor: rects.length > 0 ? { rects } : undefined,
    payload: { type: 'text', text, viewMode, context: contextOf(range), contains: contentsOf(range) },
  };
}

function warnOnce(): void {
  if (hasWarned) return;
  hasWarned = true;
  console.warn(
    '[FileViewer] Word 选区上下文（heading/paragraph 等）来自渲染 DOM 的启发式推断，原始 OOXML 结构不可得，可能与原文件不完全一致。',
  );
}

function contextOf(range: Range) {
  // The document is the only content of its shadow root, so no search leaves it.
  const block = elementOf(range.commonAncestorContainer)?.closest(BLOCKS);
  if (!block) return undefined;
  const heading = collapseWhiteSpace(headingBefore(block)?.textContent ?? '') || undefined;
  const paragraph = collapseWhiteSpace(block.textContent) || heading;
  return paragraph ? { paragraph, heading } : undefined;
}

function headingBefore(block: Element): Element | undefined {
  for (let element: Element | null = block; element; element = element.parentElement) {
    if (element.matches(HEADINGS)) return element;
    for (let sibling = element.previousElementSibling; sibling; sibling = sibling.previousElementSibling) {
      const heading = sibling.matches(HEADINGS) ? sibling : sibling.querySelector(HEADINGS);
      if (heading) return heading;
    }
  }
  return undefined;
}

function contentsOf(range: Range) {
  const fragment = range.cloneContents();
  const images = fragment.querySelectorAll('img').length;
  const tables = fragment.querySelectorAll('table').length;
  const links = [...fragment.querySelectorAll('a[href]')].map((link) => link.getAttribute('href'));
  if (images + tables + links.length === 0) return undefined;
  return { ...(images > 0 && { images }), ...(tables > 0 && { tables }), ...(links.length > 0 && { links }) };
}
