/*
 * Converts schedules between the wire form, which names the weekday, and the UI value, which
 * numbers it from 1 for Monday to 7 for Sunday. Reading checks the input and returns undefined
 * when it doesn't fit; writing takes a typed value and adds the time zone. The zone is no part of
 * the UI value, so callers must carry it separately.
 */
import { isFilledText, isPlainObject } from '@ui-base/records/plain-object';
import type { ScheduleValue } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import { isTimeOfDay } from '@workspace-ui/components/time-picker/time-value';

export const DEFAULT_TIMEZONE = 'Asia/Shanghai';

const WEEKDAY_NAMES = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];

/** Returns nothing when the frequency, the time or the weekday is malformed. */
export function readWireSchedule(wire: unknown): ScheduleValue | undefined {
  if (!isPlainObject(wire)) return undefined;
  const { frequency, time } = wire;
  // Tested before the time, because a disabled schedule needs none.
  if (frequency === 'disabled') return { mode: 'none' };
  if (!isTimeOfDay(time)) return undefined;
  if (frequency === 'daily') return { mode: 'daily', time };
  // `wednesday` has index 2 and becomes 3. An unknown or missing name gives -1 + 1 = 0, which the
  // next line refuses.
  const weekday = WEEKDAY_NAMES.indexOf(wire.weekday as string) + 1;
  return frequency === 'weekly' && weekday > 0 ? { mode: 'weekly', time, weekday } : undefined;
}

export function writeWireSchedule({ mode, time, weekday = 0 }: ScheduleValue, timezone = DEFAULT_TIMEZONE) {
  if (mode === 'none') return { frequency: 'disabled' };
  const daily = { frequency: mode, time, timezone };
  return mode === 'daily' ? daily : { ...daily, weekday: WEEKDAY_NAMES[weekday - 1] };
}

export function isTimezone(name: unknown): name is string {
  if (!isFilledText(name)) return false;
  try {
    // The constructor throws a `RangeError` for a zone the runtime doesn't know, so the set of
    // accepted names depends on the platform.
    new Intl.DateTimeFormat('en', { timeZone: name });
    return true;
  } catch {
    return false;
  }
}
