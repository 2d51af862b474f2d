import { twoDigits } from '@ui-base/text/two-digits';

const TIME = /^([01]\d|2[0-3]):([0-5]\d)$/;

export const timeText = (hour: number, minute: number): string => `${twoDigits(hour)}:${twoDigits(minute)}`;

export const isTimeOfDay = (text: unknown): text is string => typeof text === 'string' && TIME.test(text);

/** Parses a time into hour and minute. Invalid text counts as midnight. */
export function parseTime(text: string | undefined): [hour: number, minute: number] {
  const [, hour, minute] = TIME.exec(text ?? '') ?? [];
  return [Number(hour ?? 0), Number(minute ?? 0)];
}

export function withTimePart(text: string | undefined, part: 'hour' | 'minute', value: number): string {
  const [hour, minute] = parseTime(text);
  return part === 'hour' ? timeText(value, minute) : timeText(hour, value);
}

/** Spreads daily schedules over the day, so that they don't all start at once. */
export function randomDailyTime(): string {
  const minute = Math.floor(Math.random() * 1440);
  return timeText(Math.floor(minute / 60), minute % 60);
}
