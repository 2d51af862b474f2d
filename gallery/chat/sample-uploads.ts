import type { AttachmentUploadService } from '@workspace-ui/components/halvet-bot/attachments/attachment-upload';

/** Refuses empty files, so that a failed upload can be looked at. */
export const SAMPLE_UPLOADS: AttachmentUploadService = {
  upload: (file) => new Promise((resolve) => setTimeout(resolve, 600, file.size > 0 ? file.name : '')),
};
