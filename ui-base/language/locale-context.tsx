import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import { getTranslationRevision, subscribeTranslations, type UiLocale, uiLocale } from './ui-language';

const UiLocaleContext = createContext<UiLocale | undefined>(undefined);

/** Called first by every component that reads a memoised text table, so that it follows the language. */
export function useTranslationRevision(): number {
  return useSyncExternalStore(subscribeTranslations, getTranslationRevision, getTranslationRevision);
}

/** The locale given, else that of the nearest provider, else that of the interface's language. */
export function useUiLocale(locale?: UiLocale): UiLocale {
  const provided = useContext(UiLocaleContext);
  useTranslationRevision();
  return locale ?? provided ?? uiLocale();
}

export function LocaleProvider({ locale, children }: { locale?: UiLocale; children: ReactNode }) {
  const enclosing = useContext(UiLocaleContext);
  return <UiLocaleContext value={locale ?? enclosing}>{children}</UiLocaleContext>;
}
