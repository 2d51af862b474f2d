/*
 * Turns a compile schedule into one line of translated text. Both describers give
 * `describeSchedule` a text for no schedule and a function each for daily and weekly ones, and the
 * weekly function gets its day from `weekdayName`. A stored schedule must first pass through
 * `readSchedule`, while a form's draft is described directly.
 */
import { describeSchedule, readSchedule, type ScheduleDraft } from '@workspace-ui/compile/schedule';
import type { CompileSchedule } from '@workspace-ui/server/compile-records';
import type { Translate } from './translate';

/**
 * The position sets the weekday number, so the order must stay. The first word completes the
 * translation key, the second is the default text.
 */
const WEEKDAYS = [
  ['monday', '周一'],
  ['tuesday', '周二'],
  ['wednesday', '周三'],
  ['thursday', '周四'],
  ['friday', '周五'],
  ['saturday', '周六'],
  ['sunday', '周日'],
] as const;

/** Describes a task's automatic update. The time is Beijing time and is never converted. */
export function scheduleLabelOf(
  autoUpdate: boolean,
  schedule: CompileSchedule | null | undefined,
  t: Translate,
): string {
  const draft = readSchedule({ autoUpdate, schedule: schedule ?? null });
  if (!draft) return t('compile_schedule_unknown', {}, '已开启（时间规则未知）');
  return describeSchedule(draft, {
    none: t('not_enabled', {}, '未开启'),
    daily: (time) => t('compile_daily_time', { time }, '每日 {time}（北京时间）'),
    weekly: (day, time) =>
      t('compile_weekday_time', { time, weekday: weekdayName(day, t) }, '每{weekday} {time}（北京时间）'),
  });
}

/** Describes a schedule in the configuration form, where a note names the time zone. */
export const scheduleValueLabel = (draft: ScheduleDraft, t: Translate): string =>
  describeSchedule(draft, {
    none: t('halvetbot_compile_schedule_none', {}, '不更新'),
    daily: (time) => t('compile_configuration_daily', { time }, '每日 {time}'),
    weekly: (day, time) =>
      t('compile_configuration_weekly', { time, weekday: weekdayName(day, t) }, '每{weekday} {time}'),
  });

/** 1 is Monday. */
export function weekdayName(weekday: number, t: Translate): string {
  // Weekday 7 reads index 6, Sunday. Numbers outside 1 to 7, such as 0, find nothing and give '-'.
  const names = WEEKDAYS[weekday - 1];
  return names ? t(`halvetbot_compile_schedule_${names[0]}`, {}, names[1]) : '-';
}
