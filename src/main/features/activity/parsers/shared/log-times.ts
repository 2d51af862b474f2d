// Ten digits are seconds, thirteen are milliseconds.
const FIRST_MILLISECONDS = 1_000_000_000_000;

/** Converts a log time to an ISO string in UTC. Text that isn't a date is returned unchanged. */
export function toIsoTimestamp(raw: unknown, fallback: string): string {
  const text = typeof raw === 'string' ? raw.trim() : '';
  if (text) return isoFromMs(Date.parse(text)) ?? text;
  if (typeof raw === 'number' && raw > 0) {
    return isoFromMs(raw < FIRST_MILLISECONDS ? raw * 1000 : raw) ?? fallback;
  }
  return fallback;
}

export function isoFromMs(ms: number): string | undefined {
  const date = new Date(ms);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}
