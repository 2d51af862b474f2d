import { Card, CardRow } from '@renderer/components/cards/card';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { sshAddress } from '@renderer/components/machines/ssh-address';
import { LOCAL_MACHINE_ID, type MachinesState, type RemoteMachine } from '@shared/machines';
import { Button, Tag } from 'antd';
import type { MachineAction, Machines } from './use-machines';

interface MachinesListProps extends Machines {
  machinesState: MachinesState;
  platform: string;
}

/** Lists the local machine and the saved ones, marking the active one. */
export function MachinesList({ machinesState, platform, buttons, ...actions }: MachinesListProps) {
  const { activeMachineId, machines } = machinesState;
  const isLocal = activeMachineId === LOCAL_MACHINE_ID;
  const active = activeRemoteMachine(machinesState);

  const button = (id: string, action: MachineAction, label: string, onClick?: () => void, danger = false) => (
    <Button
      size="small"
      {...buttons.button(id, action)}
      danger={danger}
      type={danger ? 'text' : 'default'}
      data-action={`${action}-machine-${id}`}
      onClick={onClick}
    >
      {label}
    </Button>
  );
  // The machine becomes active before its agents have been detected, so keep the spinner until then.
  const canActivate = (id: string) => id !== activeMachineId || buttons.button(id, 'activate').loading;
  const inUse = <Tag color="green">使用中</Tag>;

  return (
    <Card
      data-section="remote-machines-list"
      title="全部机器"
      tags={<Tag>{machines.length + 1}</Tag>}
      actions={
        isLocal ? (
          <Tag>当前扫描：本机</Tag>
        ) : (
          <Tag color="blue">当前扫描：SSH · {active?.name ?? '远端机器'}</Tag>
        )
      }
    >
      <CardRow
        data-machine-row={LOCAL_MACHINE_ID}
        data-machine-active={isLocal}
        chosen={isLocal}
        title="本机"
        tags={
          <>
            {isLocal && inUse}
            <Tag>本地设备</Tag>
          </>
        }
        note={`当前运行平台：${platform} · 直接读取本地 Agent 配置、会话、记忆与技能`}
        actions={
          canActivate(LOCAL_MACHINE_ID) &&
          button(LOCAL_MACHINE_ID, 'activate', '切换回本机', () => actions.onActivate(LOCAL_MACHINE_ID))
        }
      />
      {machines.map((machine) => {
        const { id, name, remotePlatform } = machine;
        const isActive = id === activeMachineId;
        return (
          <CardRow
            key={id}
            data-machine-row={id}
            data-machine-active={isActive}
            chosen={isActive}
            title={name}
            tags={
              <>
                {isActive && inUse}
                <Tag color="blue">SSH</Tag>
                {remotePlatform && <Tag>{remotePlatform}</Tag>}
              </>
            }
            note={<MachineNote {...machine} />}
            actions={
              <>
                {canActivate(id) && button(id, 'activate', '切换使用', () => actions.onActivate(id))}
                {button(id, 'test', '测试', () => actions.onTest(machine))}
                {button(id, 'delete', '删除', () => void actions.onDelete(id), true)}
              </>
            }
          />
        );
      })}
    </Card>
  );
}

function MachineNote({ host, port, username, remoteHostname, remoteHomeDir, lastLatencyMs }: RemoteMachine) {
  const latency = typeof lastLatencyMs === 'number' && `${lastLatencyMs}ms`;
  const facts = [remoteHostname, remoteHomeDir, latency].filter(Boolean);
  return (
    <>
      <code>{sshAddress({ host, port, user: username })}</code>
      {facts.map((fact) => ` · ${fact}`)}
    </>
  );
}
