import {
  SheetExtension,
  type SpreadsheetSkeleton,
  type UniverRenderingContext,
} from '@univerjs/engine-render';
import type { IScale } from '@univerjs/presets';
import { defaultAnnotationTheme } from '../../annotations/annotation-theme';
import type { AnnotatedRange } from './table-annotations';

/** Paints the annotated cells as part of the grid's own drawing. A merged area counts as one cell. */
export class AnnotationLayer extends SheetExtension {
  override uKey = 'file-viewer-annotations';
  protected override Z_INDEX = 50;
  ranges: readonly AnnotatedRange[] = [];
  theme = defaultAnnotationTheme;

  override draw(context: UniverRenderingContext, _scale: IScale, skeleton: SpreadsheetSkeleton): void {
    const sheetId = skeleton.worksheet.getSheetId();
    for (const range of this.ranges.filter((candidate) => candidate.sheetId === sheetId)) {
      context.save();
      context.fillStyle = context.strokeStyle = range.color;
      context.lineWidth = 1;
      for (const { startX, startY, endX, endY } of visibleAreas(range, skeleton)) {
        context.globalAlpha = this.theme.fillOpacity;
        context.fillRect(startX, startY, endX - startX, endY - startY);
        context.globalAlpha = this.theme.borderOpacity;
        context.strokeRect(startX + 0.5, startY + 0.5, endX - startX - 1, endY - startY - 1);
      }
      context.restore();
    }
  }
}

function visibleAreas(range: AnnotatedRange, skeleton: SpreadsheetSkeleton) {
  const visible = skeleton.rowColumnSegment;
  const lastRow = Math.min(range.endRow, visible.endRow);
  const lastColumn = Math.min(range.endColumn, visible.endColumn);
  const areas = new Map<string, Record<'startX' | 'startY' | 'endX' | 'endY', number>>();
  for (let row = Math.max(range.startRow, visible.startRow); row <= lastRow; row++) {
    for (let column = Math.max(range.startColumn, visible.startColumn); column <= lastColumn; column++) {
      const area = skeleton.getCellWithCoordByIndex(row, column, false).mergeInfo;
      if (area.endX > area.startX && area.endY > area.startY)
        areas.set(`${area.startX},${area.startY}`, area);
    }
  }
  return areas.values();
}
