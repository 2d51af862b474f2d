/*
 * Renders the alert shown in place of content that failed to load, with the error's own message
 * and a small retry button. The button calls `onRetry` with no arguments, so the click event never
 * reaches the caller's function.
 */
import { RefreshIcon } from '@renderer/components/icons/line-icons';
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { Button } from 'antd';

interface LoadFailureProps {
  title: string;
  error: Error;
  language: InterfaceLanguage;
  onRetry(): void;
}

export function LoadFailure({ title, error, language, onRetry }: LoadFailureProps) {
  return (
    <EmptyState
      role="alert"
      illustration="load-failed"
      title={title}
      description={error.message}
      action={
        <Button size="small" icon={<RefreshIcon size={14} />} onClick={() => onRetry()}>
          {pickText(language, '重试', 'Retry')}
        </Button>
      }
    />
  );
}
