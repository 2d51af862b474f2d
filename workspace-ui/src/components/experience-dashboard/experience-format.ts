import type { UiLocale } from '@ui-base/language/ui-language';
import { clamp } from '@ui-base/numbers/clamp';
import { formatDateTime } from '@ui-base/text/format-date-time';
import { EXPERIENCE_OUTCOMES, type OutcomeCount } from '@workspace-ui/server/experience-records';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
const MIN_BAR_PERCENT = 2;

/** A text that is no date is returned as it is. */
export function formatExperienceTime(dateText: string): string {
  return formatDateTime(Date.parse(dateText)) ?? dateText;
}

/** "5 minutes ago" within three days of now, else the date and time. */
export function formatRelativeTime(dateText: string, locale: UiLocale): string {
  const seconds = (new Date(dateText).getTime() - Date.now()) / 1000;
  const distance = Math.abs(seconds);
  if (!(distance < 3 * DAY)) return formatExperienceTime(dateText);
  const format = new Intl.RelativeTimeFormat(locale);
  if (distance < HOUR) return format.format(Math.round(seconds / MINUTE), 'minute');
  return distance < DAY
    ? format.format(Math.round(seconds / HOUR), 'hour')
    : format.format(Math.round(seconds / DAY), 'day');
}

export const formatRate = (rate: number, locale: UiLocale): string =>
  clamp(rate, 0, 1).toLocaleString(locale, {
    style: 'percent',
    minimumFractionDigits: 1,
    maximumFractionDigits: 1,
  });

/** One bar for each outcome. A small share is widened so that it stays visible. */
export function outcomeBars(counts: readonly OutcomeCount[]) {
  const sum = counts.reduce((total, { count }) => total + count, 0);
  return EXPERIENCE_OUTCOMES.map((outcome) => {
    const count = counts.find((entry) => entry.outcome === outcome)?.count ?? 0;
    return { outcome, count, percent: count ? Math.max(MIN_BAR_PERCENT, (count * 100) / sum) : 0 };
  });
}
