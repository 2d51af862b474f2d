import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import type { ReactNode, RefObject } from 'react';
import type { ContextPickerSlots } from '../context-picker-props';
import type { ContextReference } from '../context-reference';
import type { PickerMode } from './picker-rows-for-mode';

export interface CreateDirectoryRequest {
  parentUri: string;
  /** Creates the directory and returns its URI. `directoryCheckMessage` gives the text of a failure. */
  create(name: string, signal?: AbortSignal): Promise<string>;
  onCreated(uri: string): void;
  onClose(): void;
}

export interface SkillDialogRequest {
  title: string;
  /** The picker's content, to be shown while `uploading` is false. */
  picker: ReactNode;
  uploading: boolean;
  onUploadingChange(uploading: boolean): void;
  onUploaded(skillFile: ContextReference): void;
  onCancel(): void;
}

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
  /** Renders the dialog that takes the picker's place to name a new directory. Without it, none can be created. */
  renderCreateDirectoryDialog?(request: CreateDirectoryRequest): ReactNode;
  /** Renders the skill mode's dialog, which can also upload a skill. Without it, the plain dialog is used. */
  renderSkillDialog?(request: SkillDialogRequest): ReactNode;
}
