export const MAX_ATTACHMENTS = 10;

/** A file attached to the message that is being written. */
export interface AttachmentUpload {
  key: string;
  name: string;
  mimeType?: string;
  sizeBytes?: number;
  /** An attachment without a status is ready. */
  status?: 'pending' | 'uploading' | 'ready' | 'error';
  uploadId?: string;
  errorMessage?: string;
  previewUrl?: string;
}

export interface AttachmentUploadService {
  accept?: string;
  /** Resolves to the id of the upload. */
  upload(file: File, signal: AbortSignal): Promise<string>;
}

export const isUploading = ({ status }: AttachmentUpload): boolean =>
  status === 'pending' || status === 'uploading';
