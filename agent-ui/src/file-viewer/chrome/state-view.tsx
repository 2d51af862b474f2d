/*
 * Turns a preview state that has no viewer into a message with the actions that are possible in
 * it. `StateView` branches on `work.state`, builds the props for that case and gives them to the
 * host's slot if there is one, otherwise to the built-in view. Both receive the same props, so a
 * slot can do whatever the built-in view does. An action that is not possible is passed as
 * undefined, and `ActionButton` then leaves its button out.
 */
import './state-views.css';
import { Button } from '@ui-base/controls/primitives/button';
import { useViewerPrefix } from '../config/use-viewer-config';
import type { ViewerTranslator } from '../config/viewer-labels';
import type {
  ConfirmSlotProps,
  DownloadFallbackSlotProps,
  ErrorSlotProps,
  FileViewerProps,
} from '../file-viewer-props';
import type { ConfirmState, ErrorState, UnsupportedState } from '../lifecycle/work-state';
import { ErrorIcon, UnsupportedIcon } from './viewer-icons';

interface Translated {
  translate: ViewerTranslator;
}

interface StateViewProps extends Translated, Pick<FileViewerProps, 'slots' | 'unsupportedFallback'> {
  /**
   * `state` discriminates the union: after the confirm and error branches have returned, only the
   * unsupported state is left, which is why `reason` can be read without a check.
   */
  work: ConfirmState | UnsupportedState | ErrorState;
  fileName: string | undefined;
  retry(): void;
  /**
   * Takes the reason for the download. When it is absent, `onDownload` stays undefined as well and
   * no download button appears.
   */
  download: ((reason: string) => void) | undefined;
}

/** Shown instead of a viewer when a preview waits for confirmation, has failed or is not possible. */
export function StateView({
  work,
  fileName,
  slots,
  unsupportedFallback,
  translate,
  retry,
  download,
}: StateViewProps) {
  // Both answers go through the same `continuePreview` call, with false for cancel and true for
  // confirm, so the work waits until one of them is given.
  if (work.state === 'confirm') {
    const props: ConfirmSlotProps = {
      admission: work.admission,
      fileName,
      onCancel: () => work.continuePreview(false),
      onConfirm: () => work.continuePreview(true),
    };
    return slots?.confirm ? <slots.confirm {...props} /> : <ConfirmView {...props} translate={translate} />;
  }
  if (work.state === 'error') {
    // The download is wrapped so that slots and views call it without arguments, while the reason
    // is fixed here.
    const props: ErrorSlotProps = {
      error: work.error,
      retry,
      onDownload: download && (() => download('render-failed')),
    };
    return slots?.error ? <slots.error {...props} /> : <ErrorView {...props} translate={translate} />;
  }
  // A description that comes with the work wins over the translated one. Retry is offered only
  // after the user cancelled the preview; for other reasons `onRetry` is undefined.
  const props: DownloadFallbackSlotProps = {
    fileName,
    reason: work.reason,
    description: work.description ?? explainReason(work.reason, translate),
    onRetry: work.reason === 'preview-cancelled' ? retry : undefined,
    onDownload: download && (() => download(work.reason)),
  };
  // The slot comes first because it can use the props. `unsupportedFallback` is a finished node
  // that gets none, and the built-in view is used only if that is null or undefined.
  if (slots?.downloadFallback) return <slots.downloadFallback {...props} />;
  return unsupportedFallback ?? <UnsupportedView {...props} translate={translate} />;
}

/**
 * Maps a family of reasons to one text by prefix or suffix, so a new reason such as
 * `corrupt-header` gets the damaged text without a change here. An unknown reason gives undefined,
 * and the built-in view then shows its title without a description.
 */
function explainReason(reason: string, translate: ViewerTranslator): string | undefined {
  if (reason === 'preview-cancelled') return translate('fallback.cancelled');
  if (reason.startsWith('encrypted-')) return translate('fallback.encrypted');
  if (reason.startsWith('corrupt-')) return translate('fallback.damaged');
  if (reason === 'oversized' || reason.endsWith('-security-limit')) return translate('fallback.tooLarge');
  return undefined;
}

/**
 * An empty file name is treated like a missing one, and the message then speaks of `file`.
 */
function ConfirmView({ admission, fileName, onCancel, onConfirm, translate }: ConfirmSlotProps & Translated) {
  const prefix = useViewerPrefix();
  return (
    <div className={`${prefix}__state ${prefix}__state--confirm`}>
      <p>{translate('confirm.message', { name: fileName || 'file' })}</p>
      {admission.description && <p className={`${prefix}__fallback-description`}>{admission.description}</p>}
      <div className={`${prefix}__actions`}>
        <ActionButton label={translate('confirm.cancel')} onClick={onCancel} />
        <Button size="small" variant="primary" onClick={onConfirm}>
          {translate('confirm.preview')}
        </Button>
      </div>
    </div>
  );
}

/**
 * Shows the error's own message untranslated below a translated title. Retry is always present
 * here, but download depends on the host.
 */
function ErrorView({ error, retry, onDownload, translate }: ErrorSlotProps & Translated) {
  const prefix = useViewerPrefix();
  return (
    <div className={`${prefix}__state ${prefix}__fallback ${prefix}__fallback--error`} role="alert">
      <ErrorIcon className={`${prefix}__fallback-icon`} />
      <p className={`${prefix}__fallback-title`}>{translate('fallback.error')}</p>
      <p className={`${prefix}__fallback-description`}>{error.message}</p>
      <div className={`${prefix}__actions`}>
        <ActionButton label={translate('fallback.retry')} onClick={retry} />
        <ActionButton label={translate('fallback.download')} onClick={onDownload} />
      </div>
    </div>
  );
}

/**
 * File name, description and both actions are optional; with none of them, the icon and the title
 * remain.
 */
function UnsupportedView({
  fileName,
  description,
  onRetry,
  onDownload,
  translate,
}: DownloadFallbackSlotProps & Translated) {
  const prefix = useViewerPrefix();
  return (
    <div className={`${prefix}__state ${prefix}__fallback`}>
      <UnsupportedIcon className={`${prefix}__fallback-icon`} />
      <p className={`${prefix}__fallback-title`}>{translate('fallback.unsupported')}</p>
      {fileName && (
        <p className={`${prefix}__fallback-filename`} title={fileName}>
          {fileName}
        </p>
      )}
      {description && <p className={`${prefix}__fallback-description`}>{description}</p>}
      <div className={`${prefix}__actions`}>
        <ActionButton label={translate('fallback.retry')} onClick={onRetry} />
        <ActionButton label={translate('fallback.download')} onClick={onDownload} />
      </div>
    </div>
  );
}

/** Renders nothing without an action. */
function ActionButton({ label, onClick }: { label: string; onClick: (() => void) | undefined }) {
  // Callers can pass optional handlers straight on and need no condition of their own.
  if (!onClick) return null;
  // The extra arrow function keeps the click event from reaching the handler as an argument.
  return (
    <Button size="small" onClick={() => onClick()}>
      {label}
    </Button>
  );
}
