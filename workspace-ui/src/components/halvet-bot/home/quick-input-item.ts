import type { ReactElement, ReactNode } from 'react';

export interface QuickInputItem {
  id: string;
  label: string;
  description?: string;
  icon?: ReactNode;
  /** The text that is put into the draft. */
  prompt: string;
}

export interface QuickInputProps {
  quickInputs?: readonly QuickInputItem[];
  onQuickInputSelect?(item: QuickInputItem): void;
  renderQuickInputTooltip?(button: ReactElement, description: string): ReactNode;
}
