const twoDigits = (value: number) => String(value).padStart(2, '0');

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
