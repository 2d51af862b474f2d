/*
 * Shows that a file is on its way, with a label, a progress bar and a button to cancel. The host
 * can replace the view: `loadingFallback` wins over `slots.loading`, and the built-in view appears
 * only without both.
 */
import './state-views.css';
import { Button } from '@ui-base/controls/primitives/button';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerLabelKey, ViewerTranslator } from '../config/viewer-labels';
import type { FileViewerProps, LoadingSlotProps, LoadingStateName } from '../file-viewer-props';

interface LoadingViewProps extends LoadingSlotProps, Pick<FileViewerProps, 'loadingFallback' | 'slots'> {
  translate: ViewerTranslator;
}

/**
 * The `Record` type makes the compiler demand a label for each loading state.
 */
const STATE_LABELS: Record<LoadingStateName, ViewerLabelKey> = {
  idle: 'loading.loading',
  resolving: 'loading.resolving',
  loading: 'loading.loading',
  assessing: 'loading.assessing',
  preparing: 'loading.preparing',
};
/**
 * Only the width of the bar while the progress is unknown. It is not announced as a value, since
 * `aria-valuenow` is then left out.
 */
const INDETERMINATE_PERCENT = 30;

export function LoadingView({
  fileName,
  state,
  progress,
  onCancel,
  loadingFallback,
  slots,
  translate,
}: LoadingViewProps) {
  // Stands before the early returns because React needs the same hooks in the same order on every
  // render.
  const prefix = useViewerPrefix();
  // A fallback of null counts as given and shows nothing.
  if (loadingFallback !== undefined) return loadingFallback;
  if (slots?.loading)
    return <slots.loading fileName={fileName} state={state} progress={progress} onCancel={onCancel} />;

  // An empty label also gives way to the one for the state.
  const label = progress?.label || translate(STATE_LABELS[state]);
  // Rounds down and stops at 99, so that the view does not claim to be finished while it is still
  // shown: 0.426 gives 42, and 1 gives 99. Without a value the result stays undefined, which
  // selects the indeterminate bar and hides the percentage.
  const percent =
    progress?.value === undefined ? undefined : Math.floor(Math.min(0.99, progress.value) * 100);
  return (
    <div className={`${prefix}__state ${prefix}__loading`} role="status">
      <span className={`${prefix}__loading-label`}>{label}</span>
      <div
        className={`${prefix}__loading-progress`}
        role="progressbar"
        aria-label={label}
        aria-valuemin={0}
        aria-valuemax={100}
        aria-valuenow={percent}
        data-indeterminate={percent === undefined || undefined}
      >
        <span style={{ width: `${percent ?? INDETERMINATE_PERCENT}%` }} />
      </div>
      {percent !== undefined && (
        <span className={`${prefix}__loading-percent`}>
          {percent}%{progress?.estimated && ` (${translate('loading.estimated')})`}
        </span>
      )}
      <div className={`${prefix}__actions`}>
        <Button size="small" onClick={onCancel}>
          {translate('confirm.cancel')}
        </Button>
      </div>
    </div>
  );
}
