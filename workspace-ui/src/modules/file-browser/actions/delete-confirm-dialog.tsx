import './delete-confirm-dialog.css';
import { Button } from '@ui-base/controls/primitives/button';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import { InfoIcon } from '@workspace-ui/icons/interface-icons';
import type { RefObject } from 'react';
import type { BrowserTexts } from '../texts/browser-labels';

export interface DeleteConfirmDialogProps {
  uri: string;
  busy: boolean;
  error?: Error;
  text: BrowserTexts;
  triggerRef?: RefObject<HTMLElement | null>;
  onClose(): void;
  onConfirm(): void;
}

/** Open for as long as it is rendered. */
export function DeleteConfirmDialog({
  uri,
  busy,
  error,
  text,
  triggerRef,
  onClose,
  onConfirm,
}: DeleteConfirmDialogProps) {
  const exposureRef = useExposureEvent('file_browser_delete_confirm_dialog_show');
  return (
    <Dialog
      open
      title={text.deleteTitle}
      className="kx-file-browser-delete"
      style={{ width: 420 }}
      triggerRef={triggerRef}
      onClose={onClose}
    >
      <h2 ref={exposureRef} className="kx-file-browser-delete__title">
        <InfoIcon className="kx-file-browser-delete__warning" width={16} height={16} aria-hidden="true" />
        {text.deleteTitle}
      </h2>
      <p className="kx-file-browser-delete__message">{text.deleteMessage(uriDisplayName(uri))}</p>
      <WorkflowErrorNotice error={error} title={text.deleteFailed} />
      <div className="kx-file-browser-delete__actions">
        <Button variant="text" onClick={onClose}>
          {busy ? text.workflow.close : text.deleteCancel}
        </Button>
        <Button
          variant="primary"
          className="kx-file-browser-delete__confirm"
          loading={busy}
          aria-disabled={busy}
          onClick={onConfirm}
        >
          {text.deleteConfirm}
        </Button>
      </div>
    </Dialog>
  );
}
