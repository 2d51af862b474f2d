import '../widgets/task-confirm-dialog.css';
import { WarningIcon } from '@renderer/components/icons/line-icons';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { Alert, Button } from 'antd';
import { useEffect, useRef } from 'react';
import { useTranslate } from '../frame/text-contexts';

interface RollbackConfirmModalProps {
  isVisible: boolean;
  fileName: string;
  targetVersionLabel: string;
  nextVersionLabel: string;
  description: string;
  isDisabled: boolean;
  isLoading: boolean;
  error?: string;
  onConfirm(): void;
  onCancel(): void;
}

export function RollbackConfirmModal({
  isVisible,
  fileName,
  targetVersionLabel,
  nextVersionLabel,
  description,
  isDisabled,
  isLoading,
  error,
  onConfirm,
  onCancel,
}: RollbackConfirmModalProps) {
  const { t } = useTranslate();
  const cancelButton = useRef<HTMLButtonElement>(null);
  const isComplete = Boolean(fileName && targetVersionLabel && nextVersionLabel);

  // The button that had the focus was disabled during the request.
  useEffect(() => {
    if (error && !isLoading) cancelButton.current?.focus();
  }, [error, isLoading]);

  return (
    <Dialog
      open={isVisible}
      className="kx-task-confirm kx-rollback-confirm"
      style={{ width: 360 }}
      showTitle
      title={
        <span className="kx-task-confirm__title" data-tone="warning">
          <WarningIcon />
          {t('version_history_rollback_confirm_title', {}, '回滚此文档至此版本？')}
        </span>
      }
      closeLabel={t('close', {}, '关闭')}
      initialFocusRef={cancelButton}
      onClose={onCancel}
    >
      <p className="kx-task-confirm__description">{description}</p>
      {error && <Alert type="warning" showIcon title={error} />}
      <div className="kx-task-confirm__buttons">
        <Button ref={cancelButton} type="text" onClick={onCancel}>
          {isLoading ? t('close', {}, '关闭') : t('cancel', {}, '取消')}
        </Button>
        <Button
          type="primary"
          loading={isLoading}
          disabled={isDisabled || isLoading || !isComplete}
          onClick={onConfirm}
        >
          {t('version_history_confirm_rollback', {}, '确定回滚')}
        </Button>
      </div>
    </Dialog>
  );
}
