import { type HideKeys, type KeyTrace, keyHider, withKeys } from '@main/features/credentials/known-keys';
import type { SessionTurn } from '@shared/sessions';
import type { HeldMessage } from '../server/held-messages';

/**
 * The instructions for connecting an agent have its key here, in a command or as a header. It ends at quotes, and at what
 * placeholders, masks and other languages are made of.
 */
const GIVEN_KEY = /(?:--api-key[=\s]\s*["'`]?|"Authorization": "Bearer )([^\s"'`<>$*\\\u0080-\uffff]+)/g;

/** Hides these keys, and those that the session itself was given: the application may not know them. */
export function sessionKeyHider(known: readonly KeyTrace[], turns: readonly SessionTurn[]): HideKeys {
  const given = turns
    .flatMap(({ userPrompt, assistantReply }) => [userPrompt, assistantReply])
    .flatMap((text) => Array.from(text.matchAll(GIVEN_KEY), ([, key]) => key!.replace(/[.,;:)]+$/, '')))
    // Without a digit, it is a word of a sentence.
    .filter((key) => /\d/.test(key));
  return keyHider(withKeys(known, given));
}

export const turnsWithoutKeys = (turns: readonly SessionTurn[], hideKeys: HideKeys): SessionTurn[] =>
  turns.map((turn) => ({
    ...turn,
    userPrompt: hideKeys(turn.userPrompt),
    assistantReply: hideKeys(turn.assistantReply),
  }));

/** Earlier versions have sent keys as they were. */
export const messagesWithoutKeys = (messages: readonly HeldMessage[], hideKeys: HideKeys): HeldMessage[] =>
  messages.map((message) => ({
    ...message,
    content: hideKeys(message.content),
    storedLength: message.content.length,
  }));
