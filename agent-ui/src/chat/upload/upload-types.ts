import type { Accept } from '../media/matches-accept';

type UploadStatus = 'init' | 'uploading' | 'done' | 'error';

export interface UploadFileRecord {
  uid: string;
  name?: string;
  /** The MIME type. */
  type?: string;
  /** The address that thumbnails and previews show. */
  url?: string;
  status?: UploadStatus;
  percent?: number;
  originFile?: File;
  response?: unknown;
  label?: string;
}

/** A record as a host may give it. A missing `uid` is made up. */
export type UploadFileInput = Partial<UploadFileRecord>;

export interface UploadRequest {
  file: File;
  onProgress(percent: number, event?: ProgressEvent): void;
  onSuccess(response?: unknown): void;
  onError(response?: unknown): void;
}

interface WithFileList {
  fileList: UploadFileRecord[];
}

type Awaitable<T> = T | Promise<T>;

export interface UploadOptions {
  accept?: Accept;
  /** Moves the bytes. Return an object with `abort` to make the upload abortable. */
  customRequest?(request: UploadRequest): { abort?(): void } | undefined;
  /** Return false to skip the file, or another file to upload in its place. */
  beforeUpload?(
    file: File,
    info: WithFileList & { allFiles: File[]; acceptedFiles: File[] },
  ): Awaitable<boolean | File | undefined>;
  autoUpload?: boolean;
  /** Converts HEIC and TIFF images for display once they are uploaded. */
  autoConvert?: boolean;
  limit?: number;
  onExceedLimit?(file: File, fileList: UploadFileRecord[]): void;
  onChange?(fileList: UploadFileRecord[]): void;
  onProgress?(record: UploadFileRecord, info: WithFileList & { percent: number; e?: ProgressEvent }): void;
  /** A returned record is stored in place of the given one. */
  onSuccess?(
    record: UploadFileRecord,
    info: WithFileList & { response: unknown },
  ): UploadFileRecord | undefined;
  onError?(record: UploadFileRecord, info: WithFileList & { response: unknown }): void;
  /** The record is removed only if this returns true. */
  onRemove?(record: UploadFileRecord, info: WithFileList): Awaitable<boolean | undefined>;
  onReupload?(record: UploadFileRecord): void;
}

export interface UploadListOps {
  reuploadFile(record: UploadFileRecord): void;
  removeFile(record: UploadFileRecord): Promise<void>;
  abortFile(record: UploadFileRecord): void;
}

export interface InsertOptions {
  beforeInsertUid?: string;
  /** This record gives way to the first file that is accepted. */
  replaceUid?: string;
}

export interface UploadHandle {
  uploadFiles(files: File[], options?: InsertOptions): Promise<void>;
  submitUpload(record: UploadFileRecord): void;
  /** Without a record, starts every upload that hasn't been started. */
  submit(record?: UploadFileRecord): void;
  abort(record: UploadFileRecord): void;
  reupload(record: UploadFileRecord): void;
  removeFile(record: UploadFileRecord): Promise<void>;
  /** Forgets the record's request without aborting it. */
  deleteReq(record: UploadFileRecord): void;
  triggerUpload(): void;
  getFileList(): UploadFileRecord[];
}
