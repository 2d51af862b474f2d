/*
 * Turns a date string into a short time text, with one format for Chinese and one for the rest.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { formatDateTime } from '@ui-base/text/format-date-time';

/** Returns nothing for a missing or invalid date. */
export function formatSessionTime(date: string | undefined, locale: UiLocale): string | undefined {
  const time = Date.parse(date ?? '');
  if (Number.isNaN(time)) return undefined;
  // The no-break space keeps AM or PM on the line of its time.
  return locale === 'zh-CN'
    ? formatDateTime(time)
    : new Date(time)
        .toLocaleString('en-US', { dateStyle: 'medium', timeStyle: 'short' })
        .replace(/\s+(?=[AP]M)/, '\u00A0');
}
