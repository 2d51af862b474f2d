import type { UiLocale } from '@ui-base/language/ui-language';
import { formatDateTime } from '@ui-base/text/format-date-time';

const ENGLISH_FORMAT = new Intl.DateTimeFormat('en-US', { dateStyle: 'medium', timeStyle: 'short' });

/** Returns nothing for a missing or invalid date. */
export function formatSessionTime(date: string | undefined, locale: UiLocale): string | undefined {
  const time = Date.parse(date ?? '');
  if (Number.isNaN(time)) return undefined;
  return locale === 'zh-CN'
    ? formatDateTime(time)
    : ENGLISH_FORMAT.format(time).replace(/\s+(?=[AP]M)/, '\u00A0');
}
