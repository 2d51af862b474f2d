import type { InterfaceLanguage } from '@shared/preferences';

/** Picks a text by language. Anything but English falls back to Chinese. */
export const pickText = <T>(language: InterfaceLanguage, chinese: T, english: T): T =>
  language === 'en-US' ? english : chinese;

/** Binds `pickText` to a language, for components with many texts. */
export const textIn =
  (language: InterfaceLanguage) =>
  (chinese: string, english: string): string =>
    pickText(language, chinese, english);
