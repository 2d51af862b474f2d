import { twoDigits } from '@ui-base/text/two-digits';

/** Formats whole seconds as "01:15". */
export function formatClock(seconds: number): string {
  const whole = Math.max(Math.floor(seconds), 0);
  return `${twoDigits(Math.floor(whole / 60))}:${twoDigits(whole % 60)}`;
}

/** Formats a video's length as "12.5s" or "1:15". Returns an empty string while the length is unknown. */
export function videoDurationLabel(seconds: number): string {
  if (!Number.isFinite(seconds) || seconds <= 0) return '';
  if (seconds < 60) return `${Math.round(seconds * 10) / 10}s`;
  return formatClock(seconds).replace(/^0/, '');
}
