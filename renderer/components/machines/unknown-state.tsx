import './unknown-state.css';
import { pickText } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Alert, Button } from 'antd';

export interface UnknownStateProps {
  language: InterfaceLanguage;
  /** The part that can't be read. */
  source: 'machine' | 'agent' | 'server';
  title: string;
  /** Usually in Chinese, as the main process reports it. */
  reason: string;
  isRetrying: boolean;
  onRetry: () => void;
}

/** Says that something isn't known now, why, and offers to ask again. */
export const UnknownState = ({ language, source, title, ...props }: UnknownStateProps) => (
  <Alert
    className={`kx-unknown-state kx-unread-${source}`}
    type="warning"
    showIcon
    title={title}
    description={<span lang="zh-CN">{props.reason}</span>}
    action={
      <Button size="small" loading={props.isRetrying} onClick={props.onRetry}>
        {pickText(language, '重试', 'Retry')}
      </Button>
    }
  />
);
