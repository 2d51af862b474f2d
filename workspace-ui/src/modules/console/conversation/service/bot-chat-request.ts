import type { AttachmentUpload } from '@workspace-ui/components/halvet-bot/attachments/attachment-upload';
import type { ChatDraft } from '../../options/bot-service';
import { buildReferencedMessage } from '../../texts/references-block';
import { botError } from './bot-errors';

/** Returns the body of a chat or steer request. Throws if the server could not read an attachment. */
export function buildBotChatRequest({ sessionId, text, attachments, references }: ChatDraft) {
  if (!attachments.every(isSendableImage)) throw botError('BOT_INVALID_ATTACHMENT');
  return {
    session_id: sessionId,
    message: buildReferencedMessage(text, references),
    images: attachments.map(({ previewUrl }) => ({ type: 'image_url', image_url: { url: previewUrl } })),
    stream: true,
  };
}

export const isSendableImage = ({ mimeType = '', previewUrl = '' }: AttachmentUpload): boolean =>
  mimeType.startsWith('image/') && /^(https:|data:image\/)/.test(previewUrl);
