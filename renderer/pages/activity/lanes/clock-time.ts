import { twoDigits } from '@ui-base/text/two-digits';

/**
 * Formats a time as local hours and minutes. For an invalid date, returns the characters at that position.
 */
export function formatClockTime(timestamp?: string): string {
  if (!timestamp) return '';
  const time = new Date(timestamp);
  return Number.isNaN(time.getTime())
    ? timestamp.slice(11, 16)
    : `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
