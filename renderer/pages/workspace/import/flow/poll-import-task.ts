import { pickText } from '@renderer/language/pick-text';
import { DesktopApi } from '@renderer/platform/ipc/desktop-api';
import type { InterfaceLanguage } from '@shared/preferences';
import { MAX_QUERIES, waitForNextQuery } from './import-polling';

/** Empty if the task is still running when polling ends. */
export interface ImportTaskOutcome {
  uri?: string;
  error?: string;
  /** The error is that of the status request; the task itself may still succeed. */
  unreadable?: boolean;
}

export async function pollImportTask(
  taskId: string,
  language: InterfaceLanguage,
  targetKey: string,
): Promise<ImportTaskOutcome> {
  for (let query = 0; query < MAX_QUERIES; query++) {
    const { ok, state, uri, detail } = await DesktopApi.workbench.getTaskStatus(taskId, targetKey);
    if (state === 'completed') return { uri };
    if (state === 'failed') {
      const error = detail || pickText(language, '服务端处理资源失败', 'Server failed to process resource');
      return { error, unreadable: !ok };
    }
    await waitForNextQuery();
  }
  return {};
}
