import { join } from 'node:path';
import { JsonFile } from '@desktop-kit/system/json-file';
import { storeFolder } from '@main/shared/home-folder';
import { DEFAULT_PREFERENCES, type DesktopPreferences } from '@shared/preferences';
import { booleanField, type Fields, fieldsOf, isRecord } from '@shared/untyped-input';

/**
 * The user's preferences on disk. Independent of the module framework, because the first window needs them.
 */
export function preferencesFile(userDataPath?: string): JsonFile<DesktopPreferences> {
  return new JsonFile(join(storeFolder(userDataPath), 'quorindale-desktop-preferences.json'), (raw) => {
    if (raw !== undefined && !isRecord(raw)) throw new Error('not a record of preferences');
    return changePreferences(DEFAULT_PREFERENCES, fieldsOf(raw));
  });
}

/** Applies the valid fields of a change and ignores the others. */
export function changePreferences(current: DesktopPreferences, change: Fields): DesktopPreferences {
  const { language, theme } = change;
  return {
    language: language === 'zh-CN' || language === 'en-US' ? language : current.language,
    onboardingCompleted: booleanField(change, 'onboardingCompleted') ?? current.onboardingCompleted,
    theme: theme === 'light' || theme === 'dark' || theme === 'system' ? theme : current.theme,
  };
}
