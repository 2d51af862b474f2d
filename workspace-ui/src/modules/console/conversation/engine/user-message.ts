import type { AttachmentUpload } from '@workspace-ui/components/halvet-bot/attachments/attachment-upload';
import type { HalvetBotMessage, HalvetBotPart } from '@workspace-ui/components/halvet-bot/model/bot-message';
import type { ChatInput } from '../../options/bot-service';
import { buildReferencedMessage, parseReferencesBlock } from '../../texts/references-block';

export type UserMessage = HalvetBotMessage & { turnId: string };

export function createUserMessage({ text, attachments, references = [] }: ChatInput): UserMessage {
  const message = buildReferencedMessage(text, references);
  const parts = attachments.map(attachmentPart);
  if (message)
    parts.unshift({ type: 'text', text: message, format: references.length ? 'markdown' : 'plain' });
  return {
    id: crypto.randomUUID(),
    turnId: crypto.randomUUID(),
    role: 'user',
    createdAt: new Date().toISOString(),
    parts,
  };
}

/** Shows a user message's references as tags, and only the question as its text. */
export function withReferenceDisplay(message: HalvetBotMessage): HalvetBotMessage {
  if (message.role !== 'user' || message.answerSummary) return message;
  let found: HalvetBotMessage['references'];
  const parts = message.parts.map((part): HalvetBotPart => {
    if (part.type !== 'text') return part;
    const block = parseReferencesBlock(part.text);
    found ??= block?.references;
    return block && part.displayText === undefined
      ? { ...part, displayText: block.query, format: 'plain' }
      : part;
  });
  return found ? { ...message, parts, references: message.references ?? found } : message;
}

const attachmentPart = ({ name, mimeType, previewUrl }: AttachmentUpload): HalvetBotPart =>
  mimeType?.startsWith('image/') && previewUrl
    ? { type: 'image', src: previewUrl, alt: name }
    : { type: 'attachment', name, mimeType, previewUrl };
