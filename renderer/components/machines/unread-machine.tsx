import './unread-machine.css';
import { textIn } from '@renderer/language/pick-text';
import type { MachinesState } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Alert, Button } from 'antd';
import { activeRemoteMachine } from './machine-entry';

interface UnreadMachineProps {
  language: InterfaceLanguage;
  machinesState: MachinesState;
  /** In Chinese, as the main process reports it. */
  reason: string;
  /** Whether lists from an earlier read are on the page. */
  hasOldLists: boolean;
  isRetrying: boolean;
  onRetry: () => void;
}

/** Says that the active machine can't be read now, and that the lists below are old. */
export function UnreadMachine(props: UnreadMachineProps) {
  const text = textIn(props.language);
  const name = activeRemoteMachine(props.machinesState)?.name ?? text('本机', 'this machine');
  return (
    <Alert
      className="kx-unread-machine"
      type="warning"
      showIcon
      title={
        props.hasOldLists
          ? text(
              `暂时无法读取 ${name}，显示的是上次读取的内容`,
              `Can't read ${name} now. This is what was read before.`,
            )
          : text(`暂时无法读取 ${name}，其中的内容未知`, `Can't read ${name} now. Its contents are unknown.`)
      }
      description={<span lang="zh-CN">{props.reason}</span>}
      action={
        <Button size="small" loading={props.isRetrying} onClick={props.onRetry}>
          {text('重试', 'Retry')}
        </Button>
      }
    />
  );
}
