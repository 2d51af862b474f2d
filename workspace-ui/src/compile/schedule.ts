import type { CompileConfigRecord, CompileSchedule } from '@workspace-ui/server/compile-records';
import { isTimeOfDay, parseTime, randomDailyTime, timeText } from './time-value';

export type ScheduleMode = 'none' | 'daily' | 'weekly';

/** A schedule as a form edits it. A form may keep the time and the weekday while the mode doesn't use them. */
export interface ScheduleDraft {
  mode: ScheduleMode;
  /** "HH:mm". May be invalid while it is typed. */
  time?: string;
  /** From 1 (Monday) to 7 (Sunday). */
  weekday?: number;
}

/** The fields of a configuration that say when it runs by itself. A paused task keeps its schedule. */
export type StoredSchedule = Pick<CompileConfigRecord, 'autoUpdate' | 'schedule'>;

/** A view's words for a schedule. */
export interface ScheduleTexts {
  none: string;
  daily(time: string): string;
  weekly(weekday: number, time: string): string;
}

interface ScheduleErrors {
  time?: 'required' | 'invalid';
  weekday?: 'required' | 'invalid';
}

export const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];

/** Returns nothing for a running schedule that no form can express, such as a monthly one. */
export function readSchedule({ autoUpdate, schedule }: StoredSchedule): ScheduleDraft | undefined {
  const draft = draftOf(schedule);
  return autoUpdate ? draft : { ...draft, mode: 'none' };
}

/**
 * Returns what to store for an edited schedule. Whatever the user left as it was goes back as it came: it may
 * have fields that no form knows.
 */
export function writeSchedule(
  { mode, time, weekday }: ScheduleDraft,
  stored: StoredSchedule,
): StoredSchedule {
  if (mode === 'none') return { autoUpdate: false, schedule: stored.autoUpdate ? null : stored.schedule };
  const [hour, minute] = parseTime(time);
  const schedule: CompileSchedule =
    mode === 'weekly' ? { frequency: mode, hour, minute, weekday } : { frequency: mode, hour, minute };
  return { autoUpdate: true, schedule: sameSchedule(schedule, stored.schedule) ? stored.schedule : schedule };
}

/** Whether two schedules run at the same times. An absent hour or minute is 0, and an absent weekday Monday. */
export function sameSchedule(a: CompileSchedule | null | undefined, b: CompileSchedule | null | undefined) {
  const [first, second] = [a, b].map((schedule) => draftOf(schedule) ?? schedule ?? null);
  return JSON.stringify(first) === JSON.stringify(second);
}

export function describeSchedule(
  { mode, time = '', weekday = 1 }: ScheduleDraft,
  texts: ScheduleTexts,
): string {
  if (mode === 'none') return texts.none;
  return mode === 'daily' ? texts.daily(time) : texts.weekly(weekday, time);
}

/** Keeps the time and the weekday. A first time is random, which spreads the servers' load over the day. */
export function withMode(draft: ScheduleDraft, mode: ScheduleMode): ScheduleDraft {
  if (mode === 'none') return { ...draft, mode };
  const weekday = draft.weekday ?? (mode === 'weekly' ? 1 : undefined);
  return { mode, time: draft.time || randomDailyTime(), weekday };
}

export function scheduleErrors({ mode, time, weekday }: ScheduleDraft): ScheduleErrors {
  const errors: ScheduleErrors = {};
  if (mode !== 'none' && !isTimeOfDay(time)) errors.time = time ? 'invalid' : 'required';
  if (mode === 'weekly' && !WEEKDAYS.includes(weekday ?? 0)) {
    errors.weekday = weekday === undefined ? 'required' : 'invalid';
  }
  return errors;
}

export const isValidSchedule = (draft: ScheduleDraft): boolean =>
  Object.keys(scheduleErrors(draft)).length === 0;

/** Returns nothing for another frequency than daily or weekly, or for an impossible time or weekday. */
export function toDraft(frequency: unknown, time: string, weekday: number): ScheduleDraft | undefined {
  let draft: ScheduleDraft | undefined;
  if (frequency === 'daily') draft = { mode: 'daily', time };
  if (frequency === 'weekly') draft = { mode: 'weekly', time, weekday };
  return draft && isValidSchedule(draft) ? draft : undefined;
}

function draftOf(schedule: CompileSchedule | null | undefined): ScheduleDraft | undefined {
  const { frequency, hour, minute, weekday } = schedule ?? {};
  return toDraft(frequency, timeText(hour ?? 0, minute ?? 0), weekday ?? 1);
}
