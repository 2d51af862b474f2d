import { classNames } from '@ui-base/text/class-names';
import type { Decoration } from '../../code/code-text';
import type { Span } from '../patch/diff-document';
import type { DiffHits } from './use-diff-search';

/** The search matches on one line, as offsets in the patch text. */
export interface LineHits {
  hits?: Span[];
  currentHit?: Span;
}

/** The values stay the same while the line's matches do, so that memoised rows are left alone. */
export function hitsOnLine({ byLineEnd, current }: DiffHits, lineEnd: number): LineHits {
  const hits = byLineEnd.get(lineEnd);
  return { hits, currentHit: hits?.find((hit) => hit === current) };
}

export function hitDecorations(
  block: string,
  textStart: number,
  { hits = [], currentHit }: LineHits,
): Decoration[] {
  return hits.map((hit) => ({
    start: hit.start - textStart,
    end: hit.end - textStart,
    className: classNames(`${block}__hit`, hit === currentHit && 'is-current'),
  }));
}
