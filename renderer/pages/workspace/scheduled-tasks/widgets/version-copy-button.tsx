import { writeClipboardText } from '@renderer/platform/clipboard/clipboard-writer';
import { useCopyFeedback } from '@ui-base/copying/use-copy-feedback';
import { Button } from 'antd';
import { useContext } from 'react';
import { CopyIconContext } from '../frame/copy-icon-context';
import { useTranslate } from '../frame/text-contexts';

interface VersionCopyButtonProps {
  value: string | undefined;
  label?: string;
  isDisabled?: boolean;
}

export function VersionCopyButton({ value = '', label, isDisabled = false }: VersionCopyButtonProps) {
  const { t } = useTranslate();
  const CopyStateIcon = useContext(CopyIconContext);
  const { status, copy } = useCopyFeedback(value);
  const texts = {
    idle: label ?? t('copy_path', {}, '复制路径'),
    copied: t('copied', {}, '已复制'),
    failed: t('copy_failed_please_retry', {}, '复制失败，请重试'),
  };
  return (
    <Button
      size="small"
      icon={<CopyStateIcon copied={status === 'copied'} />}
      disabled={isDisabled || !value}
      onClick={() => copy(() => writeClipboardText(value).then(() => true))}
    >
      <span role="status">{texts[status]}</span>
    </Button>
  );
}
