import type { InterfaceLanguage } from '@shared/preferences';

export interface ImportDialogProps {
  language: InterfaceLanguage;
  userId?: string;
  /** Does nothing once this dialog is gone, so a run that outlives it can't close the next one. */
  onClose(): void;
  /** Receives the URI to show in the file browser. */
  onImported(uri: string): void;
}

/** The props of a dialog that starts an import run. */
export interface ImportRunDialogProps extends ImportDialogProps {
  /** The connection and scope that the import is meant for. */
  targetKey: string;
}
