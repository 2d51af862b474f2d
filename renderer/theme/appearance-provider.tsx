/*
 * Turns two preferences and two media queries into the look and language of the page. The theme
 * goes to the root element as an attribute and to antd as an object, while the language sets the
 * root's `lang`, antd's locale and the workspace's own texts. When the system's setting changes,
 * `useMediaQuery` renders the provider again.
 */
import '@ui-base/theme/antd-controls.css';
import '@ui-base/theme/dialog-frame.css';
import type { InterfaceLanguage, ThemePreference } from '@shared/preferences';
import { antdTheme } from '@ui-base/theme/antd-theme';
import { initUiI18n } from '@workspace-ui/i18n/translate';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { ConfigProvider } from 'antd';
import enUS from 'antd/locale/en_US';
import zhCN from 'antd/locale/zh_CN';
import { type ReactNode, useEffect, useMemo } from 'react';
import { useMediaQuery } from './use-media-query';

interface AppearanceProviderProps {
  language: InterfaceLanguage;
  theme: ThemePreference;
  children: ReactNode;
}

// Constants, because antd re-renders its components when one of these objects changes.
const BUTTON = { autoInsertSpace: false };
const DIALOG = { closeIcon: <RemoveIcon width={16} height={16} aria-hidden /> };
const WAVE = { disabled: true };

/** Provides the language and theme to the page, its components and antd. */
export function AppearanceProvider({ language, theme, children }: AppearanceProviderProps) {
  const isSystemDark = useMediaQuery('(prefers-color-scheme: dark)');
  const reduceMotion = useMediaQuery('(prefers-reduced-motion: reduce)');
  // Only "system" follows the media query, so "light" on a dark system stays light.
  const isDark = theme === 'system' ? isSystemDark : theme === 'dark';
  // Runs during the render because antd needs the result in the same pass, which an effect would
  // miss. A change of language alone keeps the same object.
  const look = useMemo(() => {
    // antd's colours are read from the page, so apply the theme first.
    applyTheme(isDark);
    return antdTheme(isDark, reduceMotion);
  }, [isDark, reduceMotion]);

  useEffect(() => {
    document.documentElement.lang = language;
    // Every language but "en-US" is treated as Chinese. The choice of antd's locale below follows
    // the same rule and must change with it.
    initUiI18n(language === 'en-US' ? 'en' : 'zh');
  }, [language]);

  return (
    <ConfigProvider
      locale={language === 'en-US' ? enUS : zhCN}
      theme={look}
      button={BUTTON}
      modal={DIALOG}
      drawer={DIALOG}
      wave={WAVE}
    >
      {children}
    </ConfigProvider>
  );
}

/**
 * Writes the outcome, so the attribute never holds "system".
 */
function applyTheme(isDark: boolean): void {
  document.documentElement.dataset.theme = isDark ? 'dark' : 'light';
}
