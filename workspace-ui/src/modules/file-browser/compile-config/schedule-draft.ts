/*
 * Converts between the stored schedule fields and the draft that the controls edit, and puts a
 * schedule into words. A draft folds the automatic update and the schedule into one mode, which
 * the way back splits again. The description is made from the draft as well, so it reports the
 * same mode as the form.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import type { ScheduleDraft } from '@workspace-ui/components/schedule-controls/schedule-draft';
import { timeText } from '@workspace-ui/components/time-picker/time-value';
import type { WorkflowTexts } from '../texts/workflow-texts';
import type { CompileConfig } from './compile-config';

type ScheduleFields = Pick<CompileConfig, 'auto_update' | 'update_schedule'>;

export function draftFromConfig({ auto_update, update_schedule: schedule }: ScheduleFields): ScheduleDraft {
  if (!schedule) return { mode: 'none', time: '' };
  // A schedule whose automatic update is off shows as 'none', but the draft still carries its time
  // and weekday.
  return {
    mode: auto_update ? schedule.frequency : 'none',
    time: timeText(schedule.hour, schedule.minute),
    weekday: schedule.frequency === 'weekly' ? (schedule.weekday ?? 1) : undefined,
  };
}

export function scheduleFromDraft({ mode, time, weekday }: ScheduleDraft): ScheduleFields {
  // Choosing 'none' removes the stored schedule and doesn't merely pause it.
  if (mode === 'none') return { auto_update: false, update_schedule: null };
  // '09:30' becomes hour 9 and minute 30.
  const [hour = 0, minute = 0] = time.split(':').map(Number);
  return {
    auto_update: true,
    update_schedule: { frequency: mode, hour, minute, weekday: mode === 'weekly' ? weekday : undefined },
  };
}

export function describeSchedule(config: ScheduleFields, locale: UiLocale, text: WorkflowTexts): string {
  const { mode, time, weekday = 1 } = draftFromConfig(config);
  if (mode === 'none') return text.noSchedule;
  return `${mode === 'daily' ? text.daily : text.weeklySchedule(weekdayName(weekday, locale, 'long'))} ${time}`;
}

// January 2024 began on a Monday.
export const weekdayName = (weekday: number, locale: UiLocale, length: 'short' | 'long'): string =>
  new Date(Date.UTC(2024, 0, weekday)).toLocaleDateString(locale, { weekday: length, timeZone: 'UTC' });
