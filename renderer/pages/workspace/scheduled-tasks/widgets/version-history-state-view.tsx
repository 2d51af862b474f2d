import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import { useTranslate } from '../frame/text-contexts';
import type { ReadStatus } from '../versions/read-status';
import { RetryButton } from './retry-button';
import { StatusLine } from './status-line';

interface VersionHistoryStateViewProps {
  /** `ready` shows just the title. */
  status: ReadStatus;
  title?: string;
  onRetry?(): void;
}

export function VersionHistoryStateView({ status, title, onRetry }: VersionHistoryStateViewProps) {
  const { t } = useTranslate();
  switch (status) {
    case 'loading':
      return <StatusLine isLoading>{t('loading', {}, '加载中')}</StatusLine>;
    case 'forbidden':
      return (
        <ErrorContent
          size="compact"
          role="status"
          illustration="forbidden"
          title={
            title ?? t('version_history_read_permission_denied', {}, '没有读取权限，无法查看此文件的历史版本')
          }
        />
      );
    case 'error':
      return (
        <ErrorContent
          size="compact"
          title={title ?? t('data_load_failed', {}, '数据加载失败')}
          actions={onRetry && <RetryButton onRetry={onRetry} />}
        />
      );
    case 'ready':
      return <StatusLine>{title}</StatusLine>;
  }
}
