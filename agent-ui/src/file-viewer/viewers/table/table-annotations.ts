import { sanitizeAnnotationColor } from '../../annotations/annotation-theme';
import type { ViewerAnnotation } from '../../viewer-selection';
import type { CellRange } from './workbook-snapshot';

export interface AnnotatedRange extends CellRange {
  sheetId: string;
  color: string;
}

interface TableAnchor {
  sheetId?: unknown;
  /** Rows and columns from 0, both ends included, in either order. */
  range?: Partial<Record<'r1' | 'r2' | 'c1' | 'c2', number>>;
}

/** Returns the ranges of the annotations that have a valid table anchor. */
export function annotatedRanges(
  annotations: readonly ViewerAnnotation[],
  fallbackColor: string,
): AnnotatedRange[] {
  return annotations.flatMap(({ anchor, color }) => {
    const { sheetId, range } = (anchor ?? {}) as TableAnchor;
    const rows = ordered(range?.r1, range?.r2);
    const columns = ordered(range?.c1, range?.c2);
    if (typeof sheetId !== 'string' || !sheetId || !rows || !columns) return [];
    return {
      sheetId,
      color: sanitizeAnnotationColor(color, fallbackColor),
      startRow: rows.start,
      endRow: rows.end,
      startColumn: columns.start,
      endColumn: columns.end,
    };
  });
}

function ordered(a = Number.NaN, b = Number.NaN) {
  if (!Number.isFinite(a) || !Number.isFinite(b)) return undefined;
  const index = (value: number) => Math.max(0, Math.trunc(value));
  return { start: index(Math.min(a, b)), end: index(Math.max(a, b)) };
}
