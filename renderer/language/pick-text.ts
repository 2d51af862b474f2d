import type { InterfaceLanguage } from '@shared/preferences';

/** Anything but English reads as Chinese. */
export const pickText = <T>(language: InterfaceLanguage, chinese: T, english: T): T =>
  language === 'en-US' ? english : chinese;
