// Ten digits are seconds, thirteen are milliseconds.
const FIRST_MILLISECONDS = 1_000_000_000_000;

/** A log's own time as ISO text in UTC. A text that is no date stays as it was written. */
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
