/*
 * Shows the number of files attached to a queued message on a button, and the files themselves in
 * a panel that opens from it. An open file preview pins the panel, so the preview state is tracked
 * here by uid.
 */
import { useBlockClass } from '@agent-ui/chat/block-class';
import { useAgenticTranslation } from '@agent-ui/chat/texts/agentic-locale';
import { useState } from 'react';
import { HoverPanel } from '../hover-panel';
import { UploadFileList } from '../upload/list/upload-file-list';
import type { UploadFileRecord } from '../upload/upload-types';
import { PaperClipIcon } from './queue-icons';

export function QueueAttachmentsPopover({ attachments }: { attachments: UploadFileRecord[] }) {
  const t = useAgenticTranslation('sendMessageQueue');
  const block = useBlockClass('send-message-queue-attachments');
  const [previewUid, setPreviewUid] = useState<string>();
  const name = t('attachments', { count: attachments.length });
  // Fills in copies, leaving the records unchanged. Empty labels and names are skipped too, down
  // to the uid, and a record without a status counts as done.
  const fileList = attachments.map((record) => ({
    ...record,
    label: record.label || record.name || record.originFile?.name || record.uid,
    status: record.status ?? 'done',
  }));
  const trackPreview = ({ uid }: UploadFileRecord, visible: boolean) =>
    setPreviewUid((open) => {
      if (visible) return uid;
      // If preview B opens before A reports closing, the late report must not clear B.
      return open === uid ? undefined : open;
    });

  return (
    <HoverPanel
      placement="top"
      ariaLabel={name}
      className={`${block}-popover`}
      pinned={previewUid !== undefined}
      content={
        <UploadFileList
          readonly
          fileList={fileList}
          displayMode="media"
          itemSize={56}
          onPreviewVisibleChange={trackPreview}
        />
      }
    >
      <button type="button" aria-label={name} className={block}>
        <PaperClipIcon />
        {attachments.length}
      </button>
    </HoverPanel>
  );
}
