import type { FormProps } from 'antd';
import type { ReactNode, Ref } from 'react';
import type { SenderSubmitProps } from './controls/send-button';
import type { RichTextAreaHandle, RichTextAreaProps } from './editor/rich-text-area-props';
import type { GlowBorderProps } from './glow/glow-border';
import type { SenderValue } from './value/sender-value';

export interface SenderHandle extends RichTextAreaHandle {
  submit(): Promise<void>;
}

interface SenderSendData {
  content: SenderValue;
  /** The validated values of the form items that the host placed in the Sender. */
  params: Record<string, unknown>;
}

export interface SenderComponents {
  richTextAreaComponent: ReactNode;
  sendBtnComponent: ReactNode;
}

export interface VoiceSlotProps {
  sender: RichTextAreaHandle;
  sendButton: ReactNode;
  sendDisabled: boolean;
  holdSpaceToTalk: boolean;
  portalContainer: HTMLElement | null | undefined;
}

/** Takes the place of the send button. `useVoice` makes one, so only hosts that use voice load its code. */
export interface VoiceSlot {
  renderSlot(props: VoiceSlotProps): ReactNode;
}

export interface SenderProps {
  ref?: Ref<SenderHandle>;
  className?: string;
  formProps?: Omit<FormProps, 'children'>;
  renderHeader?(): ReactNode;
  renderBody?(layout: { components: SenderComponents }): ReactNode;
  renderFooter?(layout: { components: SenderComponents }): ReactNode;
  renderSubmit?(props: SenderSubmitProps): ReactNode;
  defaultContent?: SenderValue;
  onContentChange?(value: SenderValue): void;
  /** The Sender doesn't clear itself afterwards: call `setValue`. */
  onSend?(event: Event, data: SenderSendData): unknown;
  onStop?(event: Event): void;
  /** Blocks every way of sending. */
  sendDisabled?: boolean;
  sendTip?: ReactNode;
  /** Turns the send button into a stop button. Enter still sends. */
  sending?: boolean;
  richTextAreaProps?: Omit<RichTextAreaProps, 'ref'>;
  glow?: boolean | GlowBorderProps;
  voice?: VoiceSlot;
  /** Where a voice call's overlay goes. Pass null while that element doesn't exist yet. */
  voicePortalContainer?: HTMLElement | null;
  holdSpaceToTalk?: boolean;
}
