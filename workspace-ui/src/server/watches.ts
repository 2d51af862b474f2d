import { isPlainObject, type PlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { filledText, requireList } from './response-fields';

export interface WatchPatch {
  /** In minutes. */
  watchInterval?: number;
  isActive?: boolean;
  reason?: string;
  instruction?: string;
}

const WATCHES_PATH = '/api/v1/watches';

/** Lists the resources that the server imports at an interval. */
export async function listWatches(client: KxClient, options?: RequestOptions): Promise<PlainObject[]> {
  const result = await client.request({ method: 'GET', path: WATCHES_PATH, options });
  // A server without watches may send null.
  if (result === null) return [];
  const watches = Array.isArray(result) ? result : recordOrEmpty(result).tasks;
  return requireList(watches, 'list of imports')
    .filter(isPlainObject)
    .filter(({ task_id }) => filledText(task_id));
}

/** Changes the given fields of a watch and leaves the others. */
export async function updateWatch(
  client: KxClient,
  watchId: string,
  { watchInterval, isActive, reason, instruction }: WatchPatch,
  options?: RequestOptions,
): Promise<void> {
  await client.request({
    method: 'PATCH',
    path: `${WATCHES_PATH}/${encodeURIComponent(watchId)}`,
    body: { watch_interval: watchInterval, is_active: isActive, reason, instruction },
    options,
  });
}
