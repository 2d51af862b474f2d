const FIRST_MILLISECONDS = 1e12;

/** Returns a server's time, in seconds, milliseconds or as a date text, in ISO 8601. Zero means unknown. */
export function normalizeTimestamp(value: unknown): string | undefined {
  if (typeof value !== 'string' && typeof value !== 'number') return undefined;
  const number = Number(value);
  if (number === 0) return undefined;
  const milliseconds = number < FIRST_MILLISECONDS ? number * 1000 : number;
  const date = new Date(Number.isFinite(number) ? milliseconds : value);
  return Number.isNaN(date.getTime()) ? undefined : date.toISOString();
}
