import { formatDateTime } from '@ui-base/text/format-date-time';

/** Formats a moment in local time to the second, and a missing one as a dash. */
export function formatCompileTime(epochMs: number | undefined): string {
  if (epochMs === undefined) return '-';
  return formatDateTime(epochMs, { seconds: true }) ?? '-';
}
