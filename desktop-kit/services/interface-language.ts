import type { InterfaceLanguage } from '@shared/preferences';

let current: InterfaceLanguage = 'zh-CN';

export function setInterfaceLanguage(language: InterfaceLanguage): void {
  current = language;
}

/** Picks a text for the user. Call this when the text is needed, since the language can change at any time. */
export const textFor = (chinese: string, english: string): string =>
  current === 'en-US' ? english : chinese;
