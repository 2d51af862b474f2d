const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Hours and minutes here. Of a text that is no date, what stands where they would be. */
export function formatClockTime(timestamp?: string): string {
  if (!timestamp) return '';
  const time = new Date(timestamp);
  return Number.isNaN(time.getTime())
    ? timestamp.slice(11, 16)
    : `${twoDigits(time.getHours())}:${twoDigits(time.getMinutes())}`;
}
