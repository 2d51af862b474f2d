import { twoDigits } from './two-digits';

/** Formats a moment as local `2025-03-07 09:05` in every language. Returns nothing for an invalid one. */
export function formatDateTime(epochMs: number, { seconds = false } = {}): string | undefined {
  const date = new Date(epochMs);
  if (Number.isNaN(date.getTime())) return undefined;
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()];
  const time = [date.getHours(), date.getMinutes(), ...(seconds ? [date.getSeconds()] : [])];
  return `${day.map(twoDigits).join('-')} ${time.map(twoDigits).join(':')}`;
}
