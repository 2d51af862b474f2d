import { isoFromMs } from '../parsers/shared/log-times';

const FIRST_MILLISECONDS = 100_000_000_000;
const LAST_MILLISECONDS = 100_000_000_000_000;

/**
 * Converts to milliseconds: older harnesses wrote seconds, some runtimes write microseconds. Returns 0 for a
 * missing time.
 */
export function normalizeHollowmereTimestampMs(raw: number | bigint | string | null | undefined): number {
  const value = Number(raw ?? 0);
  if (!Number.isFinite(value) || value <= 0) return 0;
  if (value > LAST_MILLISECONDS) return Math.floor(value / 1000);
  return Math.floor(value < FIRST_MILLISECONDS ? value * 1000 : value);
}

export function toIsoFromMs(raw: number | bigint | string | null | undefined, fallbackIso: string): string {
  const ms = normalizeHollowmereTimestampMs(raw);
  return (ms && isoFromMs(ms)) || fallbackIso;
}
