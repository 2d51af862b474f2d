import type { ViewerEnvironment } from '../config/viewer-environment';

/** How much of a file a partial preview shows. */
export interface PartialLimit {
  bytes?: number;
  lines?: number;
  /** Like `lines`, but a last record that was cut off is dropped. */
  records?: number;
}

/** Whether a file is shown in full, after a confirmation, in part, or only offered for download. */
export interface PreviewAdmission {
  mode: 'full' | 'confirm' | 'download' | 'partial';
  reason?: string;
  /** Present with `partial`. */
  limit?: PartialLimit;
  description?: string;
}

export interface AssessmentContext {
  env: ViewerEnvironment;
  fileName?: string;
  fileType: string;
  mimeType?: string;
  /** Absent when the reader cannot tell yet. */
  size?: number;
}

export const FULL_ADMISSION: PreviewAdmission = { mode: 'full' };
