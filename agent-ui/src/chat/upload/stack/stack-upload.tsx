/*
 * Builds an attachment uploader whose files sit in a panel that can be collapsed or expanded. The
 * host's options pass through to `Upload`, which does the uploading and hands its finished parts
 * to `render`, where `StackUploadPanel` lays them out. Two states are kept here, the expanded flag
 * and the uids of open previews, and the panel counts as expanded when either one asks for it.
 */
import './stack-upload.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { PlusIcon } from '@agent-ui/chat/sender/sender-icons';
import { useControllableValue } from '@ui-base/state/use-controllable-value';
import { type CSSProperties, useState } from 'react';
import { TriggerUploadButton } from '../trigger-upload-button';
import { Upload, type UploadProps } from '../upload';
import type { UploadFileRecord } from '../upload-types';
import { StackUploadPanel } from './stack-upload-panel';

export interface StackUploadProps extends Omit<UploadProps, 'render' | 'children'> {
  label?: string;
  expandOnHover?: boolean;
  expanded?: boolean;
  defaultExpanded?: boolean;
  onExpandedChange?(expanded: boolean): void;
  className?: string;
  style?: CSSProperties;
}

/** A pile of reference attachments that spreads into a row on hover, during a drag or while a preview is open. */
export function StackUpload({
  accept = 'image/*,video/*,audio/*',
  label = '参考内容',
  expandOnHover = true,
  expanded,
  defaultExpanded,
  onExpandedChange,
  onPreviewVisibleChange,
  className,
  style,
  ...upload
}: StackUploadProps) {
  const block = useBlockClass('sender-stack-upload');
  // Passing `expanded`, even as false, marks the flag as controlled by the host. An open preview
  // widens the panel without touching this flag, so closing the preview brings back whatever the
  // flag says.
  const [isExpanded = false, setExpanded] = useControllableValue({
    isControlled: expanded !== undefined,
    value: expanded,
    defaultValue: defaultExpanded,
    onChange: onExpandedChange,
  });
  const [previewUids, setPreviewUids] = useState<string[]>([]);
  const trackPreview = (record: UploadFileRecord, visible: boolean) => {
    // Uids are kept rather than one boolean because a second preview may open before the first has
    // closed. With a and b open, closing a leaves [b], so the panel stays expanded until b closes
    // too.
    setPreviewUids((uids) => (visible ? [...uids, record.uid] : uids.filter((uid) => uid !== record.uid)));
    onPreviewVisibleChange?.(record, visible);
  };

  return (
    <Upload
      {...upload}
      accept={accept}
      fileItemSize={78}
      fileListDisplayMode="media"
      onPreviewVisibleChange={trackPreview}
      render={(parts) => (
        <StackUploadPanel
          parts={parts}
          className={className}
          style={style}
          expandOnHover={expandOnHover}
          expanded={isExpanded || previewUids.length > 0}
          onExpandedChange={(next) => next !== isExpanded && setExpanded(next)}
        />
      )}
    >
      <TriggerUploadButton
        icon={null}
        aria-label={label}
        disabled={upload.disabled}
        className={`${block}-trigger`}
      >
        <span className={`${block}-trigger-expanded`}>
          <PlusIcon />
          {label}
        </span>
        <PlusIcon className={`${block}-trigger-compact`} />
      </TriggerUploadButton>
    </Upload>
  );
}
