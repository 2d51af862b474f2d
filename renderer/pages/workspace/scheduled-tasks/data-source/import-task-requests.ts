import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { WorkspaceSnapshot } from '@shared/connections';
import { listOrEmpty } from '@shared/untyped-input';
import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { isLocalServerUrl } from '../../server-requests/naive-timestamps';
import { proxyGetResult } from '../../server-requests/proxy-requests';
import { updateWatch } from '../../server-requests/update-watch';
import type { ImportTaskRecord, ImportTaskUpdate } from '../model/import-task-record';
import { normalizeImportTask } from './normalize-import-task';
import { filledText } from './response-fields';

type Connection = Pick<WorkspaceSnapshot, 'mode' | 'baseUrl'>;

export async function listImports(
  { mode, baseUrl }: Connection,
  signal?: AbortSignal,
): Promise<ImportTaskRecord[]> {
  const result = await proxyGetResult('/api/v1/watches', {}, signal);
  const watches = Array.isArray(result) ? result : recordOrEmpty(result).tasks;
  const assumeLocalNaiveTimestamps = mode !== 'email' && isLocalServerUrl(baseUrl);
  return listOrEmpty(watches)
    .filter(isPlainObject)
    .filter((watch) => filledText(watch.task_id))
    .map((watch) => normalizeImportTask(watch, { assumeLocalNaiveTimestamps }));
}

/** The watches of an e-mail account belong to the hosted member service, not to the server. */
export async function updateImport(
  { mode }: Connection,
  { taskId, isActive, watchInterval }: ImportTaskUpdate,
): Promise<void> {
  if (mode !== 'email') return updateWatch(taskId, { isActive, watchInterval });
  const change = { type: 'update', id: taskId, active: isActive, interval: watchInterval } as const;
  const { ok, error } = await DesktopApi.workbench.changeCloudWatch(change);
  if (!ok) throw new Error(error || '更新定时同步配置失败');
}
