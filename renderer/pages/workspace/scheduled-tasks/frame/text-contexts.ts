/*
 * Supplies the language and the translate function to components through React context, with
 * defaults that work without a provider: zh-CN and plain placeholder filling.
 */
import type { InterfaceLanguage } from '@shared/preferences';
import { createContext, useContext } from 'react';
import { fillPlaceholders, type Translate } from '../model/translate';

export const LocaleContext = createContext<InterfaceLanguage>('zh-CN');
export const TranslateContext = createContext<Translate>(fillPlaceholders);

export const useLocale = (): InterfaceLanguage => useContext(LocaleContext);
export const useTranslate = (): { t: Translate } => ({ t: useContext(TranslateContext) });
