/*
 * Wraps an example in the locale and translate contexts of the scheduled-task page, both set from
 * one language value so that they agree.
 */
import { createScheduledTaskTranslate } from '@renderer/pages/workspace/scheduled-tasks/frame/create-scheduled-task-translate';
import {
  LocaleContext,
  TranslateContext,
} from '@renderer/pages/workspace/scheduled-tasks/frame/text-contexts';
import { uiLanguage } from '@ui-base/language/ui-language';
import type { ComponentType } from 'react';

/** Gives an example the scheduled-task page's texts in the gallery's language. */
export const withTaskTexts = (Example: ComponentType) => () => {
  // Read on each render, so rendering again after a language change also switches these texts.
  const language = uiLanguage() === 'en' ? 'en-US' : 'zh-CN';
  return (
    <LocaleContext value={language}>
      <TranslateContext value={createScheduledTaskTranslate(language)}>
        <Example />
      </TranslateContext>
    </LocaleContext>
  );
};
