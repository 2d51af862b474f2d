/*
 * Lists attachments with their upload state, and renders nothing for an empty list. The status
 * decides what stands beside a name: an alert after a failure, a status text while the file is
 * pending or uploading, and neither once it is ready.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { FileTypeIcon } from '@workspace-ui/icons/file-type-icon';
import { UiIcon } from '@workspace-ui/icons/ui-icon';
import type { BotTexts } from '../texts/halvet-bot-texts';
import { type AttachmentUpload, isUploading } from './attachment-upload';

interface AttachmentRowsProps {
  attachments: readonly AttachmentUpload[];
  texts: BotTexts;
  /**
   * Disables the remove buttons but leaves them in place.
   */
  disabled: boolean;
  /**
   * Without it, the rows have no remove button.
   */
  onRemove?(attachment: AttachmentUpload): void;
}

export function AttachmentRows({ attachments, texts, disabled, onRemove }: AttachmentRowsProps) {
  if (attachments.length === 0) return null;
  const renderRow = (attachment: AttachmentUpload) => {
    const { key, name, status, errorMessage } = attachment;
    const hasFailed = status === 'error';
    // The detailed error message appears in the tooltip, with the general text as the fallback for
    // a missing or empty one. The row itself shows the general text. The content is false for a
    // row that has not failed.
    return (
      <Tooltip key={key} content={hasFailed && (errorMessage || texts.attachmentUploadFailed)}>
        <li
          className={classNames(
            'kx-halvet-bot__attachment-row',
            hasFailed && 'kx-halvet-bot__attachment-row--error',
          )}
        >
          {FileTypeIcon(name, { size: 14 })}
          <span className="kx-halvet-bot__attachment-name">{name}</span>
          {hasFailed && <span role="alert">{texts.attachmentUploadFailed}</span>}
          {isUploading(attachment) && <span role="status">{texts.uploadingAttachment}</span>}
          {onRemove && (
            <Button
              variant="text"
              className="kx-halvet-bot__reference-remove"
              aria-label={`${texts.removeAttachment}: ${name}`}
              disabled={disabled}
              onClick={() => onRemove(attachment)}
            >
              <UiIcon name="remove" width={12} height={12} />
            </Button>
          )}
        </li>
      </Tooltip>
    );
  };
  return <ul className="kx-halvet-bot__attachments">{attachments.map(renderRow)}</ul>;
}
