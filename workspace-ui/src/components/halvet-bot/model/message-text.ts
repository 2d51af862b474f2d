import type { HalvetBotMessage, TextPart } from './bot-message';

export const shownText = (part: TextPart): string => part.displayText ?? part.text;

/** Returns the text of a message as the user reads it. It is empty for a message without text. */
export function messagePlainText({ parts }: Pick<HalvetBotMessage, 'parts'>): string {
  return parts
    .filter((part) => part.type === 'text')
    .map(shownText)
    .filter(Boolean)
    .join('\n\n');
}
