import { clamp } from '@ui-base/numbers/clamp';
import type { ViewerProgress } from '../viewer-props';

interface ProgressBand {
  start: number;
  end: number;
}

/** The shares of the progress bar for loading the file and for rendering it. */
export const LOAD_BAND: ProgressBand = { start: 0, end: 0.75 };
export const RENDER_BAND: ProgressBand = { start: 0.75, end: 0.99 };

/** Maps a report into its band. The value never goes back. */
export function foldProgress(
  previous: ViewerProgress | undefined,
  report: ViewerProgress,
  { start, end }: ProgressBand,
): ViewerProgress {
  // Without any value, the load band is indeterminate and the render band stands at its start.
  let value = previous?.value ?? (start > 0 ? start : undefined);
  if (report.value !== undefined && Number.isFinite(report.value)) {
    const reported = start + clamp(report.value, 0, 1) * (end - start);
    value = Number(Math.max(reported, value ?? start).toFixed(6));
  }
  return { phase: report.phase.slice(0, 100), label: report.label.slice(0, 300), value, estimated: true };
}
