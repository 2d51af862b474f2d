import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { RefObject } from 'react';
import type { ContextPickerSlots } from '../context-picker-props';
import type { ContextReference } from '../context-reference';
import type { PickerMode } from './picker-rows-for-mode';

export interface ContextTreePickerDialogProps {
  mode: PickerMode;
  open?: boolean;
  initial: readonly ContextReference[];
  scope?: { client?: KxClient; requestOptions?: RequestOptions; scopeKey?: string };
  /** Replaces the mode's title. */
  question?: string;
  triggerRef?: RefObject<HTMLElement | null>;
  slots?: ContextPickerSlots;
  onConfirm(items: ContextReference[]): void;
  onCancel(): void;
  onOpenUri?(uri: string): void;
}
