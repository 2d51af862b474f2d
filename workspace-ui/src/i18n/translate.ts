import { changeTranslations, type UiLanguage, uiLanguage } from '@ui-base/language/ui-language';
import { type EnglishKey, englishTexts } from './english';

export type TextValues = Readonly<Record<string, string | number | null | undefined>>;

let hostTexts: Readonly<Record<string, string>> = {};

/** Sets the language of all texts. The host's overrides, by key, apply until the next call. */
export function initUiI18n(language: UiLanguage = 'zh', overrides: typeof hostTexts = {}): void {
  hostTexts = overrides;
  changeTranslations(language);
}

/**
 * Returns a text in the interface language. Chinese texts are given at the call site; English ones come from
 * the catalogue, where `count` chooses between singular and plural.
 */
export function translate(key: EnglishKey, chinese: string, values: TextValues = {}): string {
  return fillPlaceholders(findText(key, values.count) ?? chinese, values);
}

function findText(key: string, count: TextValues[string]): string | undefined {
  if (uiLanguage() === 'zh') return hostTexts[key];
  const find = (name: string) => hostTexts[name] ?? (englishTexts as typeof hostTexts)[name];
  return (count == null ? undefined : find(`${key}_${Number(count) === 1 ? 'one' : 'other'}`)) ?? find(key);
}

/** A placeholder without a matching value is left as it is, since some callers fill it later. */
export function fillPlaceholders(text: string, values: TextValues): string {
  return text.replace(/\{([^{}]*)\}/g, (placeholder, name: string) =>
    Object.hasOwn(values, name.trim()) ? String(values[name.trim()] ?? '') : placeholder,
  );
}
