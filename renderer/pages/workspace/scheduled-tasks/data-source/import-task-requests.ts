import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { listWatches, updateWatch } from '@workspace-ui/server/watches';
import type { ImportTaskRecord, ImportTaskUpdate } from '../model/import-task-record';
import { isLocalServerUrl } from './naive-timestamps';
import { normalizeImportTask } from './normalize-import-task';

type Connection = Pick<WorkspaceSnapshot, 'mode' | 'baseUrl'>;

export async function listImports(
  client: KxClient,
  { mode, baseUrl }: Connection,
  signal?: AbortSignal,
): Promise<ImportTaskRecord[]> {
  const assumeLocalNaiveTimestamps = mode !== 'email' && isLocalServerUrl(baseUrl);
  const watches = await listWatches(client, { signal });
  return watches.map((watch) => normalizeImportTask(watch, { assumeLocalNaiveTimestamps }));
}

/** The watches of an e-mail account belong to the hosted member service, not to the server. */
export async function updateImport(
  client: KxClient,
  { mode }: Pick<Connection, 'mode'>,
  { taskId, isActive, watchInterval }: ImportTaskUpdate,
): Promise<void> {
  if (mode !== 'email') return updateWatch(client, taskId, { isActive, watchInterval });
  const change = { type: 'update', id: taskId, active: isActive, interval: watchInterval } as const;
  const { ok, error } = await DesktopApi.workbench.changeCloudWatch(change);
  if (!ok) throw new Error(error || '更新定时同步配置失败');
}
