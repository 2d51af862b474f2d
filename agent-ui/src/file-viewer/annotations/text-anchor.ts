/*
 * Turns a range in rendered content into a plain record, and such a record back into a range. The
 * record describes the place twice: by a path to an element with offsets in that element's text,
 * and by up to 32 characters of the root's text on either side. For an element below the root,
 * resolving tries the path first and searches for the surrounding text only if the path yields no
 * range.
 */
import { buildTextIndex, rangeInIndex } from '@agent-ui/text-offsets/text-index';
import { isPlainObject } from '@ui-base/records/plain-object';
import type { ViewerAnnotation } from '../viewer-selection';
import { elementOf, rangeFromTextOffsets, textOffsetsOfRange } from './dom-text';

/** A range in rendered content. The surrounding text finds it again after the structure has changed. */
export interface TextAnchor {
  /** From the root to the element that holds the range, such as `./ul[1]/li[2]`. */
  xpath: string;
  /**
   * Both offsets count in the text of the element at `xpath`, not in that of the root.
   */
  startOffset: number;
  endOffset: number;
  contextBefore?: string;
  contextAfter?: string;
}

const CONTEXT_LENGTH = 32;

export function createTextAnchor(root: Element, range: Range): TextAnchor | undefined {
  const holder = elementOf(range.commonAncestorContainer);
  const local = holder && root.contains(holder) ? textOffsetsOfRange(holder, range) : undefined;
  if (!holder || !local) return undefined;

  const { text } = buildTextIndex(root);
  // If the range has no offsets in the root's text, both contexts stay undefined and only the path
  // can find it again.
  const global = textOffsetsOfRange(root, range);
  return {
    xpath: pathFrom(root, holder),
    startOffset: local.start,
    endOffset: local.end,
    contextBefore: global && text.slice(Math.max(0, global.start - CONTEXT_LENGTH), global.start),
    contextAfter: global && text.slice(global.end, global.end + CONTEXT_LENGTH),
  };
}

export function resolveTextAnchor(root: Element, anchor: TextAnchor): Range | undefined {
  const { xpath, startOffset, endOffset } = anchor;
  if (xpath === '.') return rangeFromTextOffsets(root, startOffset, endOffset);
  // `followSteps` reads only the form that `pathFrom` writes. The browser's XPath engine gets
  // whatever it could not resolve.
  const holder = followSteps(root, xpath) ?? evaluatePath(root, xpath);
  return (holder && rangeFromTextOffsets(holder, startOffset, endOffset)) ?? findByContext(root, anchor);
}

/** A `resolveRange` for `useAnnotationHighlights`: anchors of other shapes draw nothing. */
export function resolveTextAnnotation(root: Element, { anchor }: ViewerAnnotation): Range | undefined {
  return isTextAnchor(anchor) ? resolveTextAnchor(root, anchor) : undefined;
}

function isTextAnchor(anchor: unknown): anchor is TextAnchor {
  return (
    isPlainObject(anchor) &&
    typeof anchor.xpath === 'string' &&
    typeof anchor.startOffset === 'number' &&
    typeof anchor.endOffset === 'number'
  );
}

/**
 * Recurses up to the root and appends a step on the way back. Positions count from 1 among the
 * siblings with the same tag: if the root holds `h2`, `p`, `p`, the last one gives `./p[2]`.
 */
function pathFrom(root: Element, element: Element): string {
  const parent = element.parentElement;
  if (element === root || !parent) return '.';
  const tag = element.tagName.toLowerCase();
  return `${pathFrom(root, parent)}/${tag}[${childrenByTag(parent, tag).indexOf(element) + 1}]`;
}

function followSteps(root: Element, xpath: string): Element | undefined {
  if (!xpath.startsWith('./')) return undefined;
  let element: Element | undefined = root;
  for (const step of xpath.slice(2).split('/')) {
    const [, tag, position] = /^([a-z\d-]+)\[(\d+)\]$/i.exec(step) ?? [];
    // A step that does not parse or has no matching child makes `element` undefined, and the
    // remaining steps keep it so.
    element = element && tag ? childrenByTag(element, tag.toLowerCase())[Number(position) - 1] : undefined;
  }
  return element;
}

function childrenByTag(parent: Element, tag: string): Element[] {
  return [...parent.children].filter((child) => child.tagName.toLowerCase() === tag);
}

function evaluatePath(root: Element, xpath: string): Element | undefined {
  // `document.evaluate` throws on a malformed expression, and `isTextAnchor` accepts any string as
  // a path.
  try {
    const node = document.evaluate(xpath, root, null, XPathResult.FIRST_ORDERED_NODE_TYPE).singleNodeValue;
    return node instanceof HTMLElement && root.contains(node) ? node : undefined;
  } catch {
    return undefined;
  }
}

function findByContext(root: Element, anchor: TextAnchor): Range | undefined {
  const { contextBefore = '', contextAfter = '' } = anchor;
  const index = buildTextIndex(root);
  // An empty context counts as not found, because `indexOf` would report a match for it at once.
  const find = (context: string, from = 0) => (context ? index.text.indexOf(context, from) : -1);
  const before = find(contextBefore);
  const after = find(contextAfter);
  if (before < 0 && after < 0) return undefined;

  const length = Math.max(1, anchor.endOffset - anchor.startOffset);
  // If only the text after is found, the old length gives the start: found at 20 with a length of
  // 11, the range starts at 9.
  const start = before >= 0 ? before + contextBefore.length : Math.max(0, after - length);
  // Searches again from the start, since the first occurrence of this text may lie before it. If
  // there is none, the old length sets the end; either way the range spans at least one character.
  const end = find(contextAfter, start);
  return rangeInIndex(index, start, end < 0 ? start + length : Math.max(start + 1, end));
}
