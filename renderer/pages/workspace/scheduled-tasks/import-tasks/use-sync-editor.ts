import { useNotices } from '@renderer/components/actions/notices';
import { useBusyButtons } from '@renderer/components/actions/use-busy-buttons';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { useState } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { errorMessageOf } from '../model/compile-errors';
import type { ImportTaskUpdate } from '../model/import-task-record';
import type { ImportTaskRow } from './import-task-row';
import {
  type SyncInterval,
  type SyncIntervalUnit,
  splitSyncInterval,
  toSyncIntervalMinutes,
  withSyncIntervalUnit,
} from './sync-interval';

export type UpdateImportTask = (update: ImportTaskUpdate) => Promise<unknown>;

interface Draft extends SyncInterval {
  isEnabled: boolean;
}

type Changes = Omit<ImportTaskUpdate, 'taskId'>;

interface OpenedTask extends ImportTaskRow {
  /** What the last save sent before it failed. The server may have stored it all the same. */
  attempted?: Changes;
}

/** Holds the state of the scheduled-sync editor, and saves it. A save goes on when the editor is closed. */
export function useSyncEditor(onUpdate: UpdateImportTask | undefined) {
  const { t } = useTranslate();
  const { toast } = useNotices();
  const saves = useBusyButtons();
  const [opened, setOpened] = useState<OpenedTask>();
  // Kept after closing, so that the fields don't change while the dialog fades out.
  const [draft, setDraft] = useState<Draft>({ isEnabled: false, unit: 'day', value: '1' });

  function open(row: ImportTaskRow): void {
    if (!row.taskId) {
      toast('warning', t('sync_task_id_missing', {}, '缺少同步任务 ID，无法编辑'));
      return;
    }
    setOpened(row);
    setDraft({ isEnabled: row.syncStatus === 'enabled', ...splitSyncInterval(row.watchInterval) });
  }

  function save(): void {
    if (!opened || !onUpdate || saves.isBusy(opened.taskId)) return;
    const watchInterval = toSyncIntervalMinutes(draft.value, draft.unit);
    if (draft.isEnabled && watchInterval === undefined) {
      toast('warning', t('please_enter_a_valid_sync_interval', {}, '请输入有效的同步间隔'));
      return;
    }
    const changes = changedSettings(opened, draft.isEnabled, watchInterval);
    if (Object.keys(changes).length === 0) {
      setOpened(undefined);
      return;
    }
    const { taskId } = opened;
    void saves
      .run(taskId, 'save', () => onUpdate({ taskId, ...changes }))
      .then(
        () => {
          toast('success', t('update_successful', {}, '更新成功'));
          // By now the editor may show another task.
          setOpened((latest) => (latest === opened ? undefined : latest));
        },
        (error) => {
          const failed = t('update_sync_interval_failed', {}, '更新同步周期失败');
          toast('error', writeFailureText(error, errorMessageOf(error), failed));
          setOpened((latest) => (latest === opened ? { ...opened, attempted: changes } : latest));
        },
      );
  }

  return {
    isOpen: opened !== undefined,
    isSubmitting: opened !== undefined && saves.isBusy(opened.taskId),
    draft,
    open,
    setEnabled: (isEnabled: boolean) => setDraft({ ...draft, isEnabled }),
    setValue: (value: string) => setDraft({ ...draft, value }),
    setUnit: (unit: SyncIntervalUnit) => setDraft({ ...draft, ...withSyncIntervalUnit(draft, unit) }),
    save,
    close: () => setOpened(undefined),
  };
}

/** Somebody else may have paused or resumed the sync meanwhile, so only the changes of this user are sent. */
function changedSettings(
  { attempted = {}, ...opened }: OpenedTask,
  isEnabled: boolean,
  watchInterval: number | undefined,
): Changes {
  const isIntervalChanged = 'watchInterval' in attempted || watchInterval !== opened.watchInterval;
  return {
    ...(('isActive' in attempted || isEnabled !== opened.isActive) && { isActive: isEnabled }),
    ...(isEnabled && isIntervalChanged && { watchInterval }),
  };
}
