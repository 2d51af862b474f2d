import { wait } from '@shared/wait';
import { clamp } from '@ui-base/numbers/clamp';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useEffect, useMemo, useState } from 'react';
import { useSearchHandle } from '../../annotations/use-search-handle';
import type { ViewerHandle, ZoomState } from '../../viewer-handle';
import type { ContentViewerProps } from '../../viewer-props';
import type { EmitSelection } from '../../viewer-selection';
import type { Grid } from './grid';
import { rowAtLine, searchWorkbook, sheetText } from './search-workbook';
import type { WorkbookSnapshot } from './workbook-snapshot';

const MIN_ZOOM = 0.25;
const MAX_ZOOM = 4;
const ZOOM_STEP = 0.1;

/** Settles when the engines that were left so far are gone. A new engine waits for that. */
let disposals: Promise<unknown> = Promise.resolve();

/** Runs a grid engine in `container`, and keeps it in step with the theme, the annotations and the toolbar. */
export function useGrid(
  container: HTMLElement | null,
  viewer: ContentViewerProps<WorkbookSnapshot>,
  emitSelection: EmitSelection | undefined,
): 'loading' | 'ready' | 'failed' {
  const { prepared, fileName, annotations, theme, registerHandle, onViewerStateChange, reportError } = viewer;
  const [grid, setGrid] = useState<Grid>();
  const [hasFailed, setFailed] = useState(false);
  const isDark = useStableCallback(() => theme === 'dark');

  useEffect(() => {
    if (!container) return;
    let isLeft = false;
    let engine: Grid | undefined;
    const start = async () => {
      const { createGrid } = await import('./grid');
      await disposals;
      if (isLeft) return;
      engine = createGrid(container, { ...prepared.workbookData, name: fileName || 'Workbook' }, isDark(), {
        onDrawn: () => isLeft || setGrid(engine),
        onZoom: (value) => isLeft || onViewerStateChange({ zoom: zoomState(value) }),
        onSelection: (selection) => isLeft || emitSelection?.(selection),
      });
    };
    start().catch((error) => {
      if (isLeft) return;
      setFailed(true);
      reportError(error);
    });
    return () => {
      isLeft = true;
      setGrid(undefined);
      // The engine has a React root of its own, which cannot be unmounted while React is rendering.
      const disposal = wait().then(() => engine?.dispose());
      disposals = Promise.allSettled([disposals, disposal]).then(() => {});
    };
  }, [container, prepared, fileName, emitSelection, isDark, onViewerStateChange, reportError]);

  useEffect(() => {
    grid?.setDark(theme === 'dark');
    grid?.annotate(annotations);
  }, [grid, theme, annotations]);

  useEffect(() => {
    if (grid) onViewerStateChange({ zoom: zoomState(grid.zoom()) });
  }, [grid, onViewerStateChange]);

  const { workbookData, isPartial: partial } = prepared;
  const handle = useMemo(
    () =>
      grid && {
        ...zoomHandle(grid),
        getText: () => sheetText(workbookData.sheets[grid.activeSheetId()]!),
        showLine(line: number) {
          const sheet = workbookData.sheets[workbookData.sheetOrder[0]!]!;
          grid.showCell({ sheetId: sheet.id, row: rowAtLine(sheet, line), column: 0 });
        },
      },
    [grid, workbookData],
  );
  const [query, setQuery] = useState('');
  const hits = useMemo(() => searchWorkbook(workbookData, query), [workbookData, query]);
  const total = hits.length;
  const hit =
    hits[useSearchHandle({ query, setQuery, total, partial, handle, registerHandle, onViewerStateChange })];
  useEffect(() => {
    if (hit) grid?.showCell(hit);
  }, [grid, hit]);

  if (hasFailed) return 'failed';
  return grid ? 'ready' : 'loading';
}

const zoomState = (value: number): ZoomState => ({ fit: 'none', min: MIN_ZOOM, max: MAX_ZOOM, value });

function zoomHandle(grid: Grid): ViewerHandle {
  const zoomTo = (scale: number) => grid.zoomTo(clamp(scale, MIN_ZOOM, MAX_ZOOM));
  const reset = () => zoomTo(1);
  return {
    zoom: {
      zoomIn: () => zoomTo(grid.zoom() + ZOOM_STEP),
      zoomOut: () => zoomTo(grid.zoom() - ZOOM_STEP),
      zoomTo,
      reset,
      fitContainer: reset,
      fitWidth: reset,
      getState: () => zoomState(grid.zoom()),
    },
  };
}
