import { isFilledText, isPlainObject, textOrEmpty } from '@ui-base/records/plain-object';
import { type ScheduleDraft, toDraft } from './schedule';

// The bot's cards spell a schedule with a time text and the weekday's name, unlike a stored configuration.

export const DEFAULT_TIMEZONE = 'Asia/Shanghai';

const WEEKDAY_NAMES = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];

/** Returns nothing when the frequency, the time or the weekday is malformed. */
export function readCardSchedule(card: unknown): ScheduleDraft | undefined {
  if (!isPlainObject(card)) return undefined;
  const { frequency, time, weekday } = card;
  if (frequency === 'disabled') return { mode: 'none' };
  return toDraft(frequency, textOrEmpty(time), WEEKDAY_NAMES.indexOf(textOrEmpty(weekday)) + 1);
}

export function writeCardSchedule(
  { mode, time, weekday = 0 }: ScheduleDraft,
  timezone: string = DEFAULT_TIMEZONE,
) {
  if (mode === 'none') return { frequency: 'disabled' };
  const daily = { frequency: mode, time, timezone };
  return mode === 'daily' ? daily : { ...daily, weekday: WEEKDAY_NAMES[weekday - 1] };
}

export function isTimezone(name: unknown): name is string {
  if (!isFilledText(name)) return false;
  try {
    new Intl.DateTimeFormat('en', { timeZone: name });
    return true;
  } catch {
    return false;
  }
}
