import { twoDigits } from '@ui-base/text/two-digits';
import type { CompileSchedule } from '@workspace-ui/server/compile-records';
import type { Translate } from './translate';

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
  if (!autoUpdate) return t('not_enabled', {}, '未开启');
  const time = [schedule?.hour, schedule?.minute].map((part) => twoDigits(part ?? 0)).join(':');
  if (schedule?.frequency === 'daily') return t('compile_daily_time', { time }, '每日 {time}（北京时间）');
  if (schedule?.frequency !== 'weekly') return t('compile_schedule_unknown', {}, '已开启（时间规则未知）');
  const weekday = weekdayName(schedule.weekday ?? 1, t);
  return t('compile_weekday_time', { time, weekday }, '每{weekday} {time}（北京时间）');
}

/** 1 is Monday. */
export function weekdayName(weekday: number, t: Translate): string {
  const names = WEEKDAYS[weekday - 1];
  return names ? t(`halvetbot_compile_schedule_${names[0]}`, {}, names[1]) : '-';
}
