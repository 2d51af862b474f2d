import '@univerjs/preset-sheets-core/lib/index.css';
import { UniverSheetsCorePreset } from '@univerjs/preset-sheets-core';
import chinese from '@univerjs/preset-sheets-core/locales/zh-CN';
import { createUniver, type IRange, LocaleType, RANGE_TYPE } from '@univerjs/presets';
import { readAnnotationTheme } from '../../annotations/annotation-theme';
import type { ViewerAnnotation, ViewerSelection } from '../../viewer-selection';
import { AnnotationLayer } from './annotation-layer';
import type { CellHit } from './search-workbook';
import { annotatedRanges } from './table-annotations';
import type { WorkbookData } from './workbook-snapshot';

export type Grid = ReturnType<typeof createGrid>;

interface GridListeners {
  onDrawn(): void;
  onZoom(zoom: number): void;
  onSelection(selection: ViewerSelection | null): void;
}

// The grid's own 11 points don't fit into the rows of a workbook that was set in 10.
const DEFAULT_STYLE = { fs: 10 };

const ROWS_ABOVE_HIT = 5;
const COLUMNS_BEFORE_HIT = 2;

/** Shows a workbook, read-only, with Univer. */
export function createGrid(
  container: HTMLElement,
  data: WorkbookData,
  isDark: boolean,
  listeners: GridListeners,
) {
  const { univer, univerAPI: api } = createUniver({
    locale: LocaleType.ZH_CN,
    locales: { [LocaleType.ZH_CN]: chinese },
    darkMode: isDark,
    presets: [readOnlyPreset(container)],
  });
  // The engine changes the sheets that it is given, but never the cells of a read-only workbook.
  const sheets = Object.fromEntries(Object.values(data.sheets).map((sheet) => [sheet.id, { ...sheet }]));
  const workbook = api.createWorkbook({ ...data, sheets, defaultStyle: DEFAULT_STYLE });
  const layer = new AnnotationLayer();
  const zoom = () => workbook.getActiveSheet().getZoom();

  const reportSelection = () => {
    const sheet = workbook.getActiveSheet();
    const ranges = sheet.getSelection()?.getActiveRangeList() ?? [];
    const payload = {
      type: 'table-ranges',
      sheetId: sheet.getSheetId(),
      sheetName: sheet.getSheetName(),
      ranges: ranges.map((range) => describeRange(range.getRange())),
    };
    listeners.onSelection(ranges.length > 0 ? { fileType: 'table', viewMode: 'preview', payload } : null);
  };

  api.addEvent(api.Event.LifeCycleChanged, ({ stage }) => {
    if (stage !== api.Enum.LifecycleStages.Rendered) return;
    workbook.setEditable(false);
    api.setPermissionDialogVisible(false);
    api.registerSheetMainExtension(data.id, layer);
    workbook.onSelectionChange(reportSelection);
    api.addEvent(api.Event.SheetZoomChanged, () => listeners.onZoom(zoom()));
    api.addEvent(api.Event.ActiveSheetChanged, () => {
      listeners.onZoom(zoom());
      reportSelection();
    });
    listeners.onDrawn();
  });

  return {
    zoom,
    zoomTo: (scale: number) => void workbook.getActiveSheet().zoom(scale),
    activeSheetId: () => workbook.getActiveSheet().getSheetId(),
    /** Selects a cell and scrolls to it, with some of its surroundings. */
    showCell({ sheetId, row, column }: CellHit) {
      const sheet = workbook.setActiveSheet(sheetId);
      sheet.getRange(row, column).activate();
      sheet.scrollToCell(Math.max(0, row - ROWS_ABOVE_HIT), Math.max(0, column - COLUMNS_BEFORE_HIT));
    },
    setDark: (dark: boolean) => api.toggleDarkMode(dark),
    annotate(annotations: readonly ViewerAnnotation[]) {
      if (annotations.length === 0 && layer.ranges.length === 0) return;
      layer.theme = readAnnotationTheme(container);
      layer.ranges = annotatedRanges(annotations, layer.theme.color);
      workbook.getActiveSheet().refreshCanvas();
    },
    dispose: () => univer.dispose(),
  };
}

function readOnlyPreset(container: HTMLElement) {
  return UniverSheetsCorePreset({
    container,
    header: false,
    toolbar: false,
    formulaBar: false,
    contextMenu: false,
    disableAutoFocus: true,
    footer: {
      sheetBar: true,
      // In a narrow panel the slider would leave no room for the sheet tabs. Ctrl with the wheel zooms.
      zoomSlider: false,
      statisticBar: false,
      menus: false,
      addSheetButtonConfig: { show: false },
    },
    // A text that looks like a number is shown as it is, without a warning mark.
    sheets: { disableForceStringAlert: true, disableForceStringMark: true, enableFillHandle: false },
    disableTextFormatAlert: true,
    disableTextFormatMark: true,
  });
}

function describeRange({ rangeType, startRow: r1, endRow: r2, startColumn: c1, endColumn: c2 }: IRange) {
  if (rangeType === RANGE_TYPE.ALL) return { rangeType: 'all' };
  if (rangeType === RANGE_TYPE.ROW) return { rangeType: 'row', r1, r2 };
  if (rangeType === RANGE_TYPE.COLUMN) return { rangeType: 'column', c1, c2 };
  return { rangeType: 'normal', c1, c2, r1, r2 };
}
