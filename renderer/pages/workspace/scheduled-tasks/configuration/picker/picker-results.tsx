/*
 * Chooses between a loading line, the rows, an empty message and a failure. A failure that arrives
 * while there are rows becomes a line above them, so the last results stay usable; without rows it
 * fills the results area. Both places share one retry button and prefer the rate-limit text to
 * their own general one.
 */
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { ErrorContent } from '@workspace-ui/components/error-content/error-content';
import type { ReactNode } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { RetryButton } from '../../widgets/retry-button';
import { StatusLine } from '../../widgets/status-line';
import type { CompileDirectoryTree } from '../directories/compile-directory-tree';
import { rateLimitText } from './picker-texts';

interface PickerResultsProps {
  tree: CompileDirectoryTree;
  /**
   * Decides whether the loading line replaces the rows. `tree.isLoading` is separate and only sets
   * `aria-busy`, so rows can stay visible during a load.
   */
  isLoading: boolean;
  hasRows: boolean;
  /** The rows. */
  children: ReactNode;
}

/** The results area of the picker, with its loading, failed and empty states. */
export function PickerResults({ tree, isLoading, hasRows, children }: PickerResultsProps) {
  const { t } = useTranslate();
  const { error } = tree;
  const retryButton = <RetryButton isBusy={tree.isRetrying} onRetry={tree.retry} />;

  // The order of the tests matters. Loading hides even existing rows, and rows win over an error,
  // which is then reported above them. With neither rows nor an error, the search found nothing.
  function content(): ReactNode {
    if (isLoading) return <StatusLine isLoading>{t('loading', {}, '加载中')}</StatusLine>;
    if (hasRows) return children;
    if (!error) return <StatusLine>{t('no_search_results', {}, '暂无搜索结果')}</StatusLine>;
    const title = rateLimitText(error, t) ?? t('compile_directory_load_failed', {}, '目录加载失败');
    return <ErrorContent size="compact" title={title} actions={retryButton} />;
  }

  return (
    <>
      {error && hasRows && (
        <p className="kx-compile-picker__line" role="alert" data-failed>
          {rateLimitText(error, t) ??
            t('compile_directory_refresh_failed', {}, '目录刷新失败，当前显示上次结果')}
          {retryButton}
        </p>
      )}
      <div className="kx-compile-picker__results" aria-busy={tree.isLoading}>
        {content()}
      </div>
      {!error && tree.isLoadingMore && (
        <p className="kx-compile-picker__line" role="status">
          <LoadingIcon />
          {t('halvetbot_search_loading_more', {}, '正在补齐搜索结果…')}
        </p>
      )}
    </>
  );
}
