/*
 * Words a record's age as just now, minutes or hours, and falls back to a formatted date from one
 * day on.
 */
import { formatDateTime } from '@ui-base/text/format-date-time';
import type { CommandConsoleLabels } from '../command-console-texts';
import type { ConsoleCommandRecord } from '../command-record';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

export function relativeRecordTime(
  { createdAtMs = Number.NaN, createdAt }: Pick<ConsoleCommandRecord, 'createdAtMs' | 'createdAt'>,
  labels: CommandConsoleLabels,
  now: number,
): string | undefined {
  // Without `createdAtMs` the age is NaN, which fails each comparison and so reaches the date
  // line. A time in the future gives a negative age and counts as just now. An age of 150,000 ms
  // gives 2 minutes.
  const age = now - new Date(createdAtMs).getTime();
  if (age < MINUTE_MS) return labels.justNow;
  if (age < HOUR_MS) return labels.formatMinutesAgo(Math.floor(age / MINUTE_MS));
  if (age < DAY_MS) return labels.formatHoursAgo(Math.floor(age / HOUR_MS));
  return formatDateTime(createdAtMs) ?? createdAt;
}
