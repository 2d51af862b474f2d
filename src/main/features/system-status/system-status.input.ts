import { IpcException } from '@desktop-kit/ipc/controller';
import { isRecord } from '@shared/untyped-input';

const MIN_INTERVAL_MS = 500;
const MAX_INTERVAL_MS = 10_000;

export function parseWatchSystemStatusInput(input: unknown): number {
  if (!isRecord(input) || !('refreshIntervalMs' in input)) {
    throw new IpcException('INVALID_ARGUMENT', 'refreshIntervalMs is required');
  }
  const interval = input.refreshIntervalMs;
  if (
    typeof interval !== 'number' ||
    !Number.isInteger(interval) ||
    interval < MIN_INTERVAL_MS ||
    interval > MAX_INTERVAL_MS
  ) {
    throw new IpcException(
      'INVALID_ARGUMENT',
      `refreshIntervalMs must be an integer between ${MIN_INTERVAL_MS} and ${MAX_INTERVAL_MS}`,
    );
  }
  return interval;
}
