import { twoDigits } from '@ui-base/text/two-digits';

/** Formats a date as seen from `epochMs`. The text is the same in both languages. */
export function relativeDateLabel(isoDate: string, epochMs: number): string {
  const date = new Date(isoDate);
  const now = new Date(epochMs);
  if (Number.isNaN(date.getTime())) return isoDate.slice(0, 16);
  const time = `${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`;
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return `今天 ${time}`;
  if (date.toDateString() === yesterday.toDateString()) return `昨天 ${time}`;
  const day = `${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
  return date.getFullYear() === now.getFullYear() ? `${day} ${time}` : `${date.getFullYear()}-${day}`;
}
