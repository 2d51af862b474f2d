import { twoDigits } from './two-digits';

/** The `Intl` options for a numeric date with a 24-hour time, for texts that follow the locale's order. */
export const DATE_TIME_FIELDS = {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  hourCycle: 'h23',
} as const;

/** Formats a moment as local `2025-03-07 09:05` in every language. Returns nothing for an invalid one. */
export function formatDateTime(epochMs: number, { seconds = false } = {}): string | undefined {
  const date = new Date(epochMs);
  if (Number.isNaN(date.getTime())) return undefined;
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  const time = [date.getHours(), date.getMinutes(), ...(seconds ? [date.getSeconds()] : [])];
  return `${day.map(twoDigits).join('-')} ${time.map(twoDigits).join(':')}`;
}
