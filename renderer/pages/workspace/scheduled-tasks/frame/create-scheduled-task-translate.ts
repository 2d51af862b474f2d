import type { InterfaceLanguage } from '@shared/preferences';
import type { Translate } from '../model/translate';
import { scheduledTaskMessagesEn } from './scheduled-task-messages-en';

/** Builds the translate function that the desktop gives to the scheduled-task page. */
export function createScheduledTaskTranslate(language: InterfaceLanguage): Translate {
  return (key, values, chinese) => {
    const english = language === 'en-US' ? scheduledTaskMessagesEn[key] : undefined;
    return (english ?? (chinese || key)).replace(/\{([^}]+)\}/g, (placeholder, name: string) =>
      values[name] === undefined ? placeholder : String(values[name]),
    );
  };
}
