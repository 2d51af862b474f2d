import './unread-machine.css';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Alert, Button } from 'antd';

interface SilentServerProps {
  language: InterfaceLanguage;
  /** In Chinese or as the server words it. */
  reason: string;
  isRetrying: boolean;
  onRetry: () => void;
}

/** Says that the server can't tell which sessions and memory files it has. */
export function SilentServer({ language, reason, isRetrying, onRetry }: SilentServerProps) {
  const text = textIn(language);
  return (
    <Alert
      className="kx-unread-machine"
      type="warning"
      showIcon
      title={text(
        '暂时无法得知服务器上已有哪些内容，归档状态未知',
        "Can't learn now what the server has. Sync states are unknown.",
      )}
      description={reason}
      action={
        <Button size="small" loading={isRetrying} onClick={onRetry}>
          {text('重试', 'Retry')}
        </Button>
      }
    />
  );
}
