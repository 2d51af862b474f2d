import { thrownMessage } from '@shared/thrown-values';
import { ValueStore } from '@ui-base/state/value-store';
import type { PreviewAdmission } from '../admission/preview-admission';
import type { ViewerTranslator } from '../config/viewer-labels';
import { ContentResource } from '../readers/content-resource';
import { downloadFallbackOf, ResourceNetworkError } from '../readers/reader-errors';
import { isValidSource } from '../readers/source-details';
import type { ViewerHandle, ViewerState } from '../viewer-handle';
import type { ViewerError, ViewerProgress } from '../viewer-props';
import type { ViewerSource } from '../viewer-source';
import { foldProgress, LOAD_BAND, RENDER_BAND } from './fold-progress';
import { loadPreview, type PreviewInputs } from './load-preview';
import { PreviewTask } from './preview-task';
import type { ErrorState, UnsupportedState, WorkState } from './work-state';

export interface PreviewSnapshot {
  work: WorkState;
  /** While the work state is `ready`, progress means that the viewer is still rendering. */
  progress?: ViewerProgress;
  handle: ViewerHandle | null;
  viewerState: ViewerState;
  searchQuery: string;
}

export interface SessionInputs extends PreviewInputs {
  translate: ViewerTranslator;
  /** Shared by all sessions of one source, so that a retry does not ask again. */
  confirmation: { confirmed: boolean };
  onAdmission(admission: PreviewAdmission): void;
  onError(error: ViewerError): void;
}

/** The state of one preview, from choosing the adapter to the reports of the mounted viewer. */
export class PreviewSession {
  readonly snapshot = new ValueStore(blankSnapshot({ state: 'idle' }));
  readonly #inputs: SessionInputs;
  #source: ViewerSource;
  #task: PreviewTask | undefined;
  #viewerHasReported = false;

  constructor(inputs: SessionInputs) {
    this.#inputs = inputs;
    this.#source = inputs.source;
  }

  /** Starts loading, and returns a function that stops the preview and releases what it opened. */
  start(): () => void {
    const description = this.#inputs.translate('fallback.timeout');
    const task = new PreviewTask(() => this.fallbackToDownload('preview-timeout', { description }));
    this.#task = task;
    this.#viewerHasReported = false;
    this.snapshot.set(blankSnapshot({ state: 'resolving' }));
    if (isValidSource(this.#source)) queueMicrotask(() => this.#load(task));
    else this.fallbackToDownload('unsupported');
    return () => this.#task?.stop();
  }

  /** Goes on with a later reading of the same file. The viewer stays mounted, with its scroll position. */
  continueWith(source: ViewerSource): void {
    if (source === this.#source) return;
    this.#source = source;
    const { work } = this.snapshot.getSnapshot();
    // Prepared data belongs to the earlier content, and has to be prepared again.
    const canSwap = work.state === 'ready' && work.main instanceof ContentResource && !work.adapter.prepare;
    if (!canSwap || !this.#task) {
      this.#task?.stop();
      this.start();
      return;
    }
    work.main.dispose();
    this.#update({ work: { ...work, main: new ContentResource(source, { signal: this.#task.signal }) } });
  }

  readonly cancelLoading = (): void => {
    if (!this.#task?.isActive) return;
    this.#inputs.confirmation.confirmed = false;
    this.fallbackToDownload('preview-cancelled');
  };

  /** Ends the preview with the error view, even if it had already ended. */
  readonly showError = (failure: unknown, code: ViewerError['code'] = 'render'): void => {
    const error = toViewerError(failure, code);
    this.#end({ state: 'error', error });
    this.#inputs.onError(error);
  };

  readonly setSearchQuery = (searchQuery: string): void => this.#update({ searchQuery });

  /** A viewer that has reported nothing by the end of its first mount is shown at once. */
  readonly onViewerMounted = (): void => {
    if (!this.#viewerHasReported) this.onLoadingChange(null);
  };

  // The viewer's callbacks. All of them do nothing once the preview has ended.

  readonly onLoadingChange = (report: ViewerProgress | null): void => {
    this.#viewerHasReported = true;
    const { progress } = this.snapshot.getSnapshot();
    if (report || progress)
      this.#update({ progress: report ? foldProgress(progress, report, RENDER_BAND) : undefined });
  };

  readonly onViewerStateChange = (change: ViewerState): void =>
    this.#update({ viewerState: { ...this.snapshot.getSnapshot().viewerState, ...change } });

  readonly registerHandle = (handle: ViewerHandle | null): void => this.#update({ handle });

  readonly reportError = (failure: unknown): void => {
    if (this.#task?.isActive) this.showError(failure);
  };

  readonly fallbackToDownload = (reason: string, options?: { description?: string }): void => {
    if (this.#task?.isActive) this.#end({ state: 'unsupported', reason, description: options?.description });
  };

  async #load(task: PreviewTask): Promise<void> {
    const { onAdmission, onError, translate } = this.#inputs;
    const update = (change: Partial<PreviewSnapshot>) => {
      if (task.isActive) this.#update(change);
    };
    task.startDeadline();
    try {
      const work = await loadPreview({ ...this.#inputs, source: this.#source }, task, {
        enter: (state) => update({ work: { state } }),
        reportProgress: (report) => {
          const { work, progress } = this.snapshot.getSnapshot();
          if (work.state !== 'ready') update({ progress: foldProgress(progress, report, LOAD_BAND) });
        },
        onAdmission,
        confirm: (admission, main) => this.#confirm(task, admission, main),
        onDisposeFailure: (failure) => onError(toViewerError(failure, 'render')),
      });
      const label = translate('loading.preparing');
      update({ work, progress: { phase: 'render', label, value: RENDER_BAND.start, estimated: true } });
    } catch (failure) {
      if (task.isActive) this.#fail(failure);
    } finally {
      task.clearDeadline();
    }
  }

  /** The time that the user takes to answer does not count towards the timeout. */
  async #confirm(task: PreviewTask, admission: PreviewAdmission, main: ContentResource): Promise<boolean> {
    const { confirmation } = this.#inputs;
    if (confirmation.confirmed) return true;
    task.clearDeadline();
    const confirmed = await new Promise<boolean>((continuePreview) => {
      task.signal.addEventListener('abort', () => continuePreview(false));
      this.#update({ work: { state: 'confirm', admission, main, continuePreview } });
    });
    if (confirmed) confirmation.confirmed = true;
    task.startDeadline();
    return confirmed;
  }

  #fail(failure: unknown): void {
    const fallback = downloadFallbackOf(failure);
    if (fallback) this.fallbackToDownload(fallback.reason, fallback);
    else this.showError(failure, failure instanceof ResourceNetworkError ? 'network' : 'render');
  }

  #end(work: UnsupportedState | ErrorState): void {
    // The state comes first: React then unmounts the viewer before the task disposes its data.
    this.snapshot.set(blankSnapshot(work));
    this.#task?.stop();
  }

  #update(change: Partial<PreviewSnapshot>): void {
    if (this.#task?.isActive) this.snapshot.set({ ...this.snapshot.getSnapshot(), ...change });
  }
}

function blankSnapshot(work: WorkState): PreviewSnapshot {
  return { work, handle: null, viewerState: {}, searchQuery: '' };
}

function toViewerError(cause: unknown, code: ViewerError['code']): ViewerError {
  return { code, message: thrownMessage(cause), cause };
}
