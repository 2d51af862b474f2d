/*
 * Derives from the props whether the composer is locked, whether it can send, and which tips
 * explain a refusal. Attachments or selected references count as content, so a message needs no
 * text.
 */
import { isUploading, MAX_ATTACHMENTS } from '../attachments/attachment-upload';
import type { BotTexts } from '../texts/halvet-bot-texts';
import type { HalvetBotComposerProps } from './composer-props';

/** Works out what the composer allows at the moment. */
export function composerState(props: HalvetBotComposerProps, texts: BotTexts) {
  const { value, attachments = [], references, maxAttachments = MAX_ATTACHMENTS } = props;
  const isWaitingForReply = Boolean(props.isSending && !props.canSendWhileStreaming);
  const isLocked = Boolean(props.disabled || !props.onValueChange || props.isSubmitting || isWaitingForReply);
  const hasContent = Boolean(value.trim() || attachments.length || references?.selected.length);

  let blockedTip: string | undefined;
  // A failed attachment takes precedence over a running upload, because waiting would not unblock
  // the send.
  if (attachments.some(({ status }) => status === 'error')) blockedTip = texts.sendBlockedByAttachment;
  else if (attachments.some(isUploading)) blockedTip = texts.sendBlockedByUpload;

  // Stays at zero when more is attached than allowed: five attachments with a limit of three give
  // 0, not -2.
  const remainingAttachments = Math.max(0, maxAttachments - attachments.length);
  return {
    isLocked,
    isWaitingForReply,
    blockedTip,
    canSend: !isLocked && hasContent && blockedTip === undefined && props.onSend !== undefined,
    remainingAttachments,
    limitTip: remainingAttachments === 0 ? texts.attachmentLimit(maxAttachments) : undefined,
  };
}
