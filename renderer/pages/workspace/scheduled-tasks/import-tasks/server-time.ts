import { formatDateTime } from '@ui-base/text/format-date-time';
import { endsWithZone } from '../data-source/naive-timestamps';

/** Returns milliseconds since the epoch. A time without a zone counts as UTC. */
export function parseServerTimestamp(text: string | undefined): number | undefined {
  const time = text?.trim();
  if (!time) return undefined;
  const milliseconds = Date.parse(endsWithZone(time) ? time : `${time}Z`);
  return Number.isNaN(milliseconds) ? undefined : milliseconds;
}

/** Formats a server time as local time. A text that isn't a time is shown as it is. */
export function formatServerTime(text: string | undefined): string {
  return formatDateTime(parseServerTimestamp(text) ?? Number.NaN, { seconds: true }) ?? (text?.trim() || '-');
}
