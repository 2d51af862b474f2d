import type { ScheduleDraft } from '@workspace-ui/components/schedule-controls/schedule-draft';
import { isTimeOfDay, parseTime, timeText } from '@workspace-ui/components/time-picker/time-value';
import type { CompileConfigRecord, CompileSchedule } from '@workspace-ui/server/compile-records';
import { weekdayName } from '../../model/schedule-label';
import type { Translate } from '../../model/translate';

/** A schedule as it is edited. Its time is Beijing time, and may be invalid while it is typed. */
export type CompileScheduleValue = ScheduleDraft;

interface ScheduleErrors {
  time?: 'required' | 'invalid';
  weekday?: 'required' | 'invalid';
}

export const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];

export function scheduleErrors({ mode, time, weekday }: CompileScheduleValue): ScheduleErrors {
  const errors: ScheduleErrors = {};
  if (mode !== 'none' && !isTimeOfDay(time)) errors.time = time ? 'invalid' : 'required';
  if (mode === 'weekly' && !WEEKDAYS.includes(weekday ?? 0)) {
    errors.weekday = weekday === undefined ? 'required' : 'invalid';
  }
  return errors;
}

export const isValidSchedule = (value: CompileScheduleValue): boolean =>
  Object.keys(scheduleErrors(value)).length === 0;

/** Returns nothing for a running schedule that the editor can't express. */
export function toScheduleValue({
  autoUpdate,
  schedule,
}: Pick<CompileConfigRecord, 'autoUpdate' | 'schedule'>): CompileScheduleValue | undefined {
  if (!autoUpdate) return { mode: 'none', time: '' };
  const time = timeText(schedule?.hour ?? 0, schedule?.minute ?? 0);
  let value: CompileScheduleValue | undefined;
  if (schedule?.frequency === 'daily') value = { mode: 'daily', time };
  if (schedule?.frequency === 'weekly') value = { mode: 'weekly', time, weekday: schedule.weekday ?? 1 };
  return value && isValidSchedule(value) ? value : undefined;
}

export function toServerSchedule({ mode, time, weekday }: CompileScheduleValue): CompileSchedule | undefined {
  if (mode === 'none') return undefined;
  const [hour, minute] = parseTime(time);
  return mode === 'weekly' ? { frequency: mode, hour, minute, weekday } : { frequency: mode, hour, minute };
}

export function scheduleValueLabel({ mode, time, weekday }: CompileScheduleValue, t: Translate): string {
  if (mode === 'none') return t('halvetbot_compile_schedule_none', {}, '不更新');
  if (mode === 'daily') return t('compile_configuration_daily', { time }, '每日 {time}');
  return t(
    'compile_configuration_weekly',
    { time, weekday: weekdayName(weekday ?? 0, t) },
    '每{weekday} {time}',
  );
}
