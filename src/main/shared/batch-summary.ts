import type { BatchSnapshot } from '@shared/batch';

/** Summarises a finished batch, omitting cancelled items. `unit` is the Chinese measure word. */
export function batchSummary(
  what: string,
  unit: string,
  { succeeded, skipped, failed }: BatchSnapshot,
): string {
  const skippedPart = skipped > 0 ? `，跳过 ${skipped} ${unit}` : '';
  const failedPart = failed > 0 ? `，失败 ${failed} ${unit}` : '';
  return `${what}：成功 ${succeeded} ${unit}${skippedPart}${failedPart}`;
}
