import type { InterfaceLanguage } from '@shared/preferences';

/** Anything but English reads as Chinese. */
export const pickText = <T>(language: InterfaceLanguage, chinese: T, english: T): T =>
  language === 'en-US' ? english : chinese;

/** The same for the many texts of a component. */
export const textIn =
  (language: InterfaceLanguage) =>
  (chinese: string, english: string): string =>
    pickText(language, chinese, english);
