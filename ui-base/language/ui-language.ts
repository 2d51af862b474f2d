import { ValueStore } from '@ui-base/state/value-store';

export type UiLanguage = 'zh' | 'en';
export type UiLocale = 'zh-CN' | 'en-US';

const texts = new ValueStore({ language: 'zh' as UiLanguage, revision: 0 });

export const uiLanguage = (): UiLanguage => texts.getSnapshot().language;

export const uiLocale = (): UiLocale => (uiLanguage() === 'en' ? 'en-US' : 'zh-CN');

/** Increases whenever the translations change. */
export const getTranslationRevision = (): number => texts.getSnapshot().revision;

export const subscribeTranslations = texts.subscribe;

/** For the message catalogue only, whose texts can change while the language stays the same. */
export function changeTranslations(language: UiLanguage): void {
  texts.set({ language, revision: getTranslationRevision() + 1 });
}
