import { useNotices } from '@renderer/components/actions/notices';
import { RestoreIcon } from '@workspace-ui/icons/interface-icons';
import { Alert, Button } from 'antd';
import { useEffect, useEffectEvent } from 'react';
import { useTranslate } from '../frame/text-contexts';
import { DisabledReason } from '../widgets/disabled-reason';
import { RetryButton } from '../widgets/retry-button';
import { SmallTextButton } from '../widgets/small-text-button';
import { RollbackConfirmModal } from './rollback-confirm-modal';
import type { OutputVersionModel } from './use-output-version-history';
import type { VersionRestoreState } from './use-version-restore-model';
import { formatVersionTime } from './version-choices';
import { VersionHistoryPanel } from './version-history-panel';
import { type MarkdownOptions, VersionViewer } from './version-viewer';

interface VersionRestoreViewProps {
  history: OutputVersionModel;
  restore: VersionRestoreState;
  markdown: MarkdownOptions;
  offersRestore: boolean;
  onBusyChange?(isBusy: boolean): void;
}

/** The version history with its restore button, confirmation and paging. */
export function VersionRestoreView({
  history,
  restore,
  markdown,
  offersRestore,
  onBusyChange,
}: VersionRestoreViewProps) {
  const { t } = useTranslate();
  const isConfirming = restore.confirmation !== undefined;
  const isLocked = isConfirming || restore.isBusy;
  useResultToast(restore.result);

  const reportBusy = useEffectEvent((isBusy: boolean) => onBusyChange?.(isBusy));
  useEffect(() => void reportBusy(isConfirming), [isConfirming]);
  useEffect(() => () => reportBusy(false), []);

  const file = history.selectedFile?.uri ?? '';
  const version = formatVersionTime(history.selectedChoice?.updatedAtSeconds, t);
  const isShown =
    history.selectedChoice && history.contentStatus === 'ready' && history.listStatus === 'ready';
  const rollbackButton = offersRestore && (
    <DisabledReason reason={restore.disabledReason}>
      {/* A loading button ignores clicks, and keeps the focus for the confirmation to return to. */}
      <Button
        size="small"
        icon={<RestoreIcon width={14} height={14} />}
        loading={restore.isBusy}
        disabled={!restore.isBusy && (restore.isDisabled || !isShown)}
        onClick={restore.begin}
      >
        {t('version_history_rollback_to_version', {}, '回滚至此版本')}
      </Button>
    </DisabledReason>
  );

  return (
    <>
      <VersionHistoryPanel history={history} isLocked={isLocked} rollbackButton={rollbackButton}>
        <VersionViewer history={history} markdown={markdown} />
      </VersionHistoryPanel>
      {restore.error && !isConfirming && <Alert type="warning" showIcon title={restore.error} />}
      <MoreVersions history={history} />
      <RollbackConfirmModal
        isVisible={isConfirming}
        fileName={file}
        targetVersionLabel={version}
        nextVersionLabel={t('compile_new_file_version', {}, '新版本')}
        description={t(
          'compile_restore_confirm_date_description',
          { file, version },
          '将「{file}」恢复为 {version} 的版本内容；只有内容与当前文件不同时才生成新版本。',
        )}
        isDisabled={restore.isDisabled && !restore.isBusy}
        isLoading={restore.isBusy}
        error={restore.error}
        onConfirm={restore.confirm}
        onCancel={restore.cancel}
      />
    </>
  );
}

function useResultToast(result: VersionRestoreState['result']): void {
  const { t } = useTranslate();
  const { toast } = useNotices();
  const announce = useEffectEvent((isUnchanged: boolean) =>
    toast(
      'success',
      isUnchanged
        ? t('compile_restore_noop', {}, '所选版本内容与当前文件一致，未生成新版本')
        : t('compile_restore_completed', {}, '回滚已完成'),
    ),
  );
  useEffect(() => {
    if (result) announce(result.result === 'noop');
  }, [result]);
}

function MoreVersions({ history }: { history: OutputVersionModel }) {
  const { t } = useTranslate();
  const { isLoadingMoreVersions, loadMore } = history;
  if (history.hasMoreVersionsError) {
    return (
      <Alert
        type="error"
        showIcon
        title={t('data_load_failed', {}, '数据加载失败')}
        action={<RetryButton isBusy={isLoadingMoreVersions} onRetry={loadMore} />}
      />
    );
  }
  if (!history.hasMoreVersions) return null;
  return (
    <SmallTextButton isBusy={isLoadingMoreVersions} onClick={loadMore}>
      {t('load_more_versions', {}, '加载更多版本')}
    </SmallTextButton>
  );
}
