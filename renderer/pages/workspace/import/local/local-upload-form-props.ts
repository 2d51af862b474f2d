import type { ReactNode } from 'react';
import type { LocalUploadPresentation } from './local-upload-presentation';
import type { LocalUploadResourceItem, ValidateFile } from './sources/local-upload-item';

export type LocalUploadMessages = Record<'error' | 'info' | 'warning', (text: string) => void>;

interface DirectoryFieldProps {
  value: string;
  isDisabled: boolean;
  onChange(target: string): void;
}

export interface LocalUploadLayout {
  /** The upload field and the target field. */
  children: ReactNode;
  canSubmit: boolean;
  isSubmitting: boolean;
  onSubmit(): void;
}

export interface LocalUploadFormProps extends LocalUploadPresentation {
  initialParentUri: string;
  initialItems?: readonly LocalUploadResourceItem[];
  inputClassName?: string;
  /** The warning for a selection that goes over `maxResourceCount`. */
  limitMessage: string;
  message: LocalUploadMessages;
  /** Keeps only the newest items up to the limit. Otherwise all are kept, and too many can't be submitted. */
  retainLatestResources?: boolean;
  submissionEnabled?: boolean;
  validateFile: ValidateFile;
  /** Returns whether the items were taken. If so, the form stays disabled until its owner replaces it. */
  onSubmit(items: LocalUploadResourceItem[], target: string): boolean | Promise<boolean>;
  renderDirectory(props: DirectoryFieldProps): ReactNode;
  renderLayout(layout: LocalUploadLayout): ReactNode;
}
