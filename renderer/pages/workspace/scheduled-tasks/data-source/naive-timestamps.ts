import { twoDigits } from '@ui-base/text/two-digits';

export interface NaiveTimestampOptions {
  /** A server on this machine writes times without a zone in this machine's zone. */
  assumeLocalNaiveTimestamps?: boolean;
  /** As `Date.getTimezoneOffset` counts: UTC+08:00 is -480. */
  localOffsetMinutes?: number;
}

const LOCAL_HOSTS = ['localhost', '127.0.0.1', '0.0.0.0', '[::1]'];

export const endsWithZone = (time: string): boolean => /(z|[+-]\d\d:\d\d)$/i.test(time);

export function isLocalServerUrl(baseUrl: string | undefined): boolean {
  if (!baseUrl || !URL.canParse(baseUrl)) return false;
  const { hostname } = new URL(baseUrl);
  return LOCAL_HOSTS.includes(hostname) || hostname.endsWith('.local');
}

/** Completes a time that has no zone with the local one, where the options allow that. */
export function withLocalOffset(
  value: string | undefined,
  options: NaiveTimestampOptions,
): string | undefined {
  const time = value?.trim();
  if (!time || !options.assumeLocalNaiveTimestamps || endsWithZone(time)) return time;
  const date = new Date(time);
  if (Number.isNaN(date.getTime())) return time;
  return time + formatUtcOffset(options.localOffsetMinutes ?? date.getTimezoneOffset());
}

function formatUtcOffset(offsetMinutes: number): string {
  if (offsetMinutes === 0) return 'Z';
  const size = Math.abs(offsetMinutes);
  const digits = [Math.floor(size / 60), size % 60].map(twoDigits);
  return (offsetMinutes < 0 ? '+' : '-') + digits.join(':');
}
