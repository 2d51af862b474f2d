/*
 * Hands the texts, the locale and the callbacks of a message list to its messages through React
 * context, so that they needn't be passed down as props.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { createContext, useContext } from 'react';
import type { CopyHandler } from '../copying/copy-to-clipboard';
import type { HalvetBotMessage } from '../model/bot-message';
import type { BotTexts } from '../texts/halvet-bot-texts';

/** Context for every message of a list. A new value renders all messages again. */
export interface MessageEnvironment {
  texts: BotTexts;
  locale: UiLocale;
  onCopy?: CopyHandler;
  onOpenUri?(uri: string): void;
  onMessageAction(messageId: string, actionKey: string): void;
  debugText(message: HalvetBotMessage): string;
}

/**
 * The default is undefined, so that a component outside the provider fails at once in the hook and
 * doesn't run without texts or callbacks.
 */
export const MessageContext = createContext<MessageEnvironment | undefined>(undefined);

export function useMessageEnvironment(): MessageEnvironment {
  const environment = useContext(MessageContext);
  if (!environment) throw new Error('A bot message must be rendered inside the message list');
  return environment;
}
