import type { UiLocale } from '@ui-base/language/ui-language';
import type { ErrorFallback } from '@workspace-ui/components/error-boundary/error-boundary-core';
import type { ReactNode, Ref } from 'react';
import type { AttachmentUpload } from '../attachments/attachment-upload';
import type { QuickInputProps } from '../home/quick-input-item';
import type { BotReference } from '../model/bot-message';
import type { ReferenceSource } from '../references/reference-source';
import type { BotTextOverrides } from '../texts/halvet-bot-texts';

export interface ComposerSendPayload {
  text: string;
  attachments: readonly AttachmentUpload[];
  /** Present only when the composer has a reference source. */
  references?: readonly BotReference[];
}

export interface HalvetBotComposerHandle {
  readonly isAttachmentLimitReached: boolean;
  setText(text: string): void;
  appendText(text: string): void;
  addFiles(files: readonly File[]): void;
  clear(): void;
  focus(): void;
}

/** The props that the panel passes to its composer unchanged. */
export interface SharedComposerProps extends QuickInputProps {
  locale?: UiLocale;
  labels?: BotTextOverrides;
  attachments?: readonly AttachmentUpload[];
  accept?: string;
  references?: ReferenceSource;
  /** A reply is running or being prepared. */
  isSending?: boolean;
  canSendWhileStreaming?: boolean;
  /** A send is in flight. */
  isSubmitting?: boolean;
  onFilesAdded?(files: File[]): void;
  onAttachmentRemove?(attachment: AttachmentUpload): void;
  onOpenUri?(uri: string): void;
  /** The composer clears nothing: its owner empties the draft. */
  onSend?(payload: ComposerSendPayload): unknown;
  onCancel?(): void;
}

export interface HalvetBotComposerProps extends SharedComposerProps {
  ref?: Ref<HalvetBotComposerHandle>;
  value: string;
  className?: string;
  variant?: string;
  disabled?: boolean;
  disabledReason?: string;
  maxAttachments?: number;
  actions?: ReactNode;
  slots?: { errorFallback?: ErrorFallback };
  onValueChange?(text: string): void;
}
