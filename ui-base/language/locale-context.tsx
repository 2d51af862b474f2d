import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react';
import { getTranslationRevision, subscribeTranslations, type UiLocale, uiLocale } from './ui-language';

const UiLocaleContext = createContext<UiLocale | undefined>(undefined);

/** Re-renders the component when the language changes. Call it before reading a memoised text table. */
export function useTranslationRevision(): number {
  return useSyncExternalStore(subscribeTranslations, getTranslationRevision, getTranslationRevision);
}

/** Returns the given locale, else the nearest provider's, else that of the interface language. */
export function useUiLocale(locale?: UiLocale): UiLocale {
  const provided = useContext(UiLocaleContext);
  useTranslationRevision();
  return locale ?? provided ?? uiLocale();
}

export function LocaleProvider({ locale, children }: { locale?: UiLocale; children: ReactNode }) {
  const enclosing = useContext(UiLocaleContext);
  return <UiLocaleContext value={locale ?? enclosing}>{children}</UiLocaleContext>;
}
