/*
 * A small retry button that shows a loading state while isBusy and calls onRetry without the click
 * event.
 */
import { Button } from 'antd';
import { useTranslate } from '../frame/text-contexts';

export function RetryButton({ isBusy, onRetry }: { isBusy?: boolean; onRetry(): void }) {
  const { t } = useTranslate();
  return (
    <Button size="small" loading={isBusy} onClick={() => onRetry()}>
      {t('retry', {}, '重试')}
    </Button>
  );
}
