import { proxyJson } from './proxy-requests';

export interface WatchPatch {
  /** In minutes. */
  watchInterval?: number;
  isActive?: boolean;
  reason?: string;
  instruction?: string;
}

/** Changes the given fields of a server-side watch and leaves the others. */
export async function updateWatch(
  watchId: string,
  { watchInterval, isActive, reason, instruction }: WatchPatch,
): Promise<void> {
  await proxyJson(`/api/v1/watches/${encodeURIComponent(watchId)}`, {
    method: 'PATCH',
    body: { watch_interval: watchInterval, is_active: isActive, reason, instruction },
  });
}
