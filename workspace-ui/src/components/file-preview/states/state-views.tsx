/*
 * Provides the views that stand in for a file's content while it loads, when it is empty, when it
 * can't be shown and when loading failed. Two contexts feed them from above: one lets the loading
 * view skip its delay, the other gives the failure view its download button. Neither needs a
 * provider, since the defaults stand for a short wait and no download.
 */
import './state-views.css';
import { Button } from '@ui-base/controls/primitives/button';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { createContext, useContext } from 'react';
import type { PreviewSlots } from '../model/preview-tab';
import { usePreviewTexts } from '../model/preview-texts';
import { useHasLasted } from './use-has-lasted';

/** The tab's own download action, which saves the file as the server has it. */
export interface DownloadAction {
  label: string;
  pending: boolean;
  run(): void;
}

/** A shorter wait shows nothing. */
export const LOADING_DELAY_MS = 200;

/** True once the whole wait is long, so that the spinner doesn't blink as one loading view follows another. */
export const LongWaitContext = createContext(false);

/**
 * With the default of undefined the failure view leaves out its second button.
 */
export const DownloadActionContext = createContext<DownloadAction | undefined>(undefined);

export function PreviewLoadingState() {
  const text = usePreviewTexts();
  const isLongWait = useContext(LongWaitContext);
  // The time runs from the mount of this view: one that unmounts after 150 ms has shown nothing,
  // unless the long-wait context was true.
  const hasLasted = useHasLasted(true, LOADING_DELAY_MS);
  if (!isLongWait && !hasLasted) return null;
  return (
    <div role="status" className="kx-file-preview__state kx-file-preview__state--loading">
      <LoadingIcon className="kx-file-preview__spinner" />
      <span className="kx-file-preview__state-title">{text.loading}</span>
    </div>
  );
}

/**
 * Only a missing `label` falls back to the default text; an empty string is kept.
 */
export function PreviewEmptyState({ label }: { label?: string }) {
  const text = usePreviewTexts();
  return (
    <div className="kx-file-preview__state">
      <EmptyState illustration="documents" title={label ?? text.fileEmpty} />
    </div>
  );
}

export function PreviewUnsupportedState() {
  const text = usePreviewTexts();
  return (
    <div className="kx-file-preview__state">
      <ErrorContent role="status" illustration="unavailable" title={text.unsupported} />
    </div>
  );
}

interface PreviewLoadFailedStateProps {
  /** The host's own view, shown instead. */
  fallback?: PreviewSlots['errorFallback'];
  description?: string;
  onRetry(): void;
}

export function PreviewLoadFailedState({ fallback, description, onRetry }: PreviewLoadFailedStateProps) {
  const text = usePreviewTexts();
  const download = useContext(DownloadActionContext);
  // The check is against undefined, so a null fallback counts as given and renders nothing. A
  // function receives `onRetry`, so that the host's view can offer the retry itself.
  if (fallback !== undefined) return typeof fallback === 'function' ? fallback(onRetry) : fallback;
  return (
    <div className="kx-file-preview__state">
      <ErrorContent
        title={text.loadFailed}
        description={description}
        actions={
          <>
            <Button size="small" className="kx-file-preview__button" onClick={() => onRetry()}>
              {text.retry}
            </Button>
            {download && (
              <Button size="small" loading={download.pending} onClick={download.run}>
                {download.label}
              </Button>
            )}
          </>
        }
      />
    </div>
  );
}
