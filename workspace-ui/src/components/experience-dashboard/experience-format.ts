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
export function formatRelativeTime(dateText: string, locale: UiLocale, now: number): string {
  const seconds = (now - new Date(dateText).getTime()) / 1000;
  if (!(Math.abs(seconds) < 3 * DAY)) return formatExperienceTime(dateText);
  // The server's clock may be ahead of this machine's.
  const age = Math.max(0, seconds);
  const format = new Intl.RelativeTimeFormat(locale);
  if (age < HOUR) return format.format(-Math.round(age / MINUTE), 'minute');
  return age < DAY
    ? format.format(-Math.round(age / HOUR), 'hour')
    : format.format(-Math.round(age / DAY), 'day');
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
