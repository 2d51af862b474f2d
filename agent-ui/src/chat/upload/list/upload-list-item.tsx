/*
 * Draws one attachment and connects its preview and removal to the caller. uploadFileInfo settles
 * what can be shown, and the status then decides between progress, plain icon and error mark. Both
 * layouts are built first, and `mode` picks the one that becomes the content of the main button.
 * The remove button stands beside that button, since HTML doesn't allow one button inside another.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { formatFileSize } from '@agent-ui/chat/media/file-size';
import { fileKindFlags, fileTypeLabel, responseField } from '@agent-ui/chat/media/file-types';
import { CloseBadgeIcon } from '@agent-ui/chat/media/media-icons';
import { MediaTagIcon } from '@agent-ui/chat/media/media-tag-icon';
import { MediaPreviewPopover } from '@agent-ui/chat/media/preview/media-preview-popover';
import { WarningIcon } from '@agent-ui/chat/sender/sender-icons';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { clamp } from '@ui-base/numbers/clamp';
import { Progress } from 'antd';
import type { CSSProperties, MouseEvent } from 'react';
import type { UploadFileRecord } from '../upload-types';
import { uploadFileInfo } from './upload-file-info';

export interface UploadItemOptions {
  itemSize?: number;
  showFileLabel?: boolean;
  /**
   * Turns off the popover only; a click still calls onPreview.
   */
  previewDisabled?: boolean;
  /**
   * Called for a click on the item whatever its status, so the handler has to check for itself
   * whether there is something to open.
   */
  onPreview?(record: UploadFileRecord, event: MouseEvent): void;
  onPreviewVisibleChange?(record: UploadFileRecord, visible: boolean): void;
}

interface UploadListItemProps {
  record: UploadFileRecord;
  mode: 'media' | 'file';
  options: UploadItemOptions;
  /** Without it the item has no remove button. */
  onRemove?(record: UploadFileRecord): void;
}

/** One attachment, as a square tile or as a row with its name and details. */
export function UploadListItem({ record, mode, options, onRemove }: UploadListItemProps) {
  const { itemSize = 60, showFileLabel = true, previewDisabled, onPreview, onPreviewVisibleChange } = options;
  const t = useAgenticTranslation('upload');
  const block = useBlockClass('upload-item');
  const { mimeType, tagType, displaySrc, previewUnsupported, canPreview } = uploadFileInfo(record);
  const { status = 'done' } = record;
  // A missing percentage counts as 0, 130 becomes 100 and 45.6 becomes 46.
  const percent = Math.round(clamp(record.percent ?? 0, 0, 100));
  // Held back until the upload is done; before that, and after a failure, the name below comes
  // from the record or its file.
  const label = showFileLabel && status === 'done' ? record.label : undefined;
  const kind = fileKindFlags(record).isMedia ? t(`mimeLabel.${tagType}`) : fileTypeLabel(record);
  // Uses `||` so that an empty label or name also falls through to the next choice, down to the
  // kind of file.
  const name = label || record.name || record.originFile?.name || kind;
  const icon = (
    <MediaTagIcon type={tagType} src={displaySrc} fileType={mimeType} className={`${block}-icon`} />
  );

  // While uploading, the circle takes the place of the icon; after an error the icon stays and a
  // mark is added. The default size of 60 gives a circle of 30 pixels.
  const tile = (
    <>
      {status === 'uploading' ? (
        <Progress
          aria-label={name}
          type="circle"
          size={Math.floor(itemSize / 2)}
          strokeWidth={8}
          percent={percent}
          status="normal"
          strokeColor="var(--kx-ui-color-accent)"
          format={() => `${percent}%`}
        />
      ) : (
        icon
      )}
      {status === 'error' && (
        <span role="img" aria-label={t('failed')} className={`${block}-error`}>
          <WarningIcon />
        </span>
      )}
      {label && <span className={`${block}-label`}>{label}</span>}
    </>
  );
  const size = formatFileSize(responseField(record, 'size') ?? record.originFile?.size);
  // Covers just the two statuses that have a text of their own; otherwise the row shows the file
  // type and size, and the filter drops an empty part along with its separator.
  const details = {
    uploading: t('uploadingProgress', { percent }),
    error: t('failed'),
  };
  const row = (
    <>
      {icon}
      <span className={`${block}-text`}>
        <span>{name}</span>
        <small>
          {status === 'uploading' || status === 'error'
            ? details[status]
            : [fileTypeLabel(record), size].filter(Boolean).join(' · ')}
        </small>
      </span>
    </>
  );

  // A tile may show no name, so its button gets an aria-label, while a row already has the name as
  // text. The remove button's data-drag-ignore attribute keeps a press on it from dragging the
  // item in a sortable list. The size and progress reach the stylesheet as CSS variables.
  return (
    <Tooltip content={previewUnsupported && t('previewUnsupported')}>
      <div
        className={block}
        data-status={status}
        style={{ '--size': `${itemSize}px`, '--progress': `${percent}%` } as CSSProperties}
      >
        <MediaPreviewPopover
          type={mimeType}
          src={displaySrc}
          label={label}
          disabled={previewDisabled || !canPreview}
          onVisibleChange={(visible) => onPreviewVisibleChange?.(record, visible)}
        >
          <button
            type="button"
            aria-label={mode === 'media' ? name : undefined}
            className={`${block}-${mode}`}
            onClick={(event) => onPreview?.(record, event)}
          >
            {mode === 'media' ? tile : row}
          </button>
        </MediaPreviewPopover>
        {onRemove && (
          <button
            type="button"
            aria-label={t('remove', { name })}
            data-drag-ignore="true"
            className={`${block}-remove`}
            onClick={() => onRemove(record)}
          >
            <CloseBadgeIcon />
          </button>
        )}
      </div>
    </Tooltip>
  );
}
