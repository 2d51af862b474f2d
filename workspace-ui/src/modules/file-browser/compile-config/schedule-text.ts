import type { UiLocale } from '@ui-base/language/ui-language';
import {
  describeSchedule,
  readSchedule,
  type ScheduleDraft,
  type StoredSchedule,
} from '@workspace-ui/compile/schedule';
import type { WorkflowTexts } from '../texts/workflow-texts';

/** Returns nothing for a schedule that no form can express. */
export const shownSchedule = (config: StoredSchedule): ScheduleDraft | undefined =>
  // Without a schedule the task never runs by itself, even if its automatic update is on.
  config.schedule ? readSchedule(config) : { mode: 'none' };

export function scheduleText(config: StoredSchedule, locale: UiLocale, text: WorkflowTexts): string {
  const schedule = shownSchedule(config);
  if (!schedule) return text.unknownSchedule;
  return describeSchedule(schedule, {
    none: text.noSchedule,
    daily: (time) => `${text.daily} ${time}`,
    weekly: (weekday, time) => `${text.weeklySchedule(weekdayName(weekday, locale, 'long'))} ${time}`,
  });
}

// January 2024 began on a Monday.
export const weekdayName = (weekday: number, locale: UiLocale, length: 'short' | 'long'): string =>
  new Date(Date.UTC(2024, 0, weekday)).toLocaleDateString(locale, { weekday: length, timeZone: 'UTC' });
