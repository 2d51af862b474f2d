/*
 * Renders the machines that can be scanned, this device first and then the saved remote ones,
 * above a button for the remote settings. It holds no state: the caller passes in the machines and
 * the pending switch, and `onChoose` reports a clicked entry's id together with whether it is
 * already active. While `switchingTo` is set, every entry is disabled and the matching one shows a
 * loading icon in place of the check.
 */
import '@ui-base/controls/floating/choice.css';
import { CheckIcon, DesktopIcon, ServerIcon, SettingsIcon } from '@renderer/components/icons/line-icons';
import { LOCAL_MACHINE_ID, type MachinesState } from '@shared/machines';
import { LoadingIcon } from '@ui-base/controls/primitives/loading-icon';
import { Button, Tag } from 'antd';
import { activeRemoteMachine, machineAddressLine } from './machine-entry';

interface MachineListProps {
  machinesState: MachinesState;
  /** The machine being switched to. No other can be chosen until its scan finishes. */
  switchingTo?: string;
  onChoose: (machineId: string, isActive: boolean) => void;
  onOpenRemoteSettings: () => void;
}

export function MachineList({
  machinesState,
  switchingTo,
  onChoose,
  onOpenRemoteSettings,
}: MachineListProps) {
  // An active id that matches no saved machine, such as one that was removed, falls back to the
  // local entry, so the list still has an entry to mark and focus.
  const activeId = activeRemoteMachine(machinesState)?.id ?? LOCAL_MACHINE_ID;
  const entries = [
    { id: LOCAL_MACHINE_ID, name: '本机', line: '扫描当前设备上的 Agent、会话、记忆与技能' },
    ...machinesState.machines.map((machine) => ({
      id: machine.id,
      name: machine.name,
      line: machineAddressLine(machine),
    })),
  ];

  return (
    <div lang="zh-CN">
      <header className="kx-machines__head">
        <b>扫描目标机器</b>
        <span>{entries.length} 台</span>
      </header>
      <div className="kx-machines__list">
        {entries.map(({ id, name, line }) => {
          const isLocal = id === LOCAL_MACHINE_ID;
          const isActive = id === activeId;
          return (
            <button
              key={id}
              ref={isActive ? takeFocus : undefined}
              type="button"
              className="kx-choice kx-machines__entry"
              aria-current={isActive || undefined}
              disabled={switchingTo !== undefined}
              onClick={() => onChoose(id, isActive)}
            >
              {isLocal ? <DesktopIcon size={16} /> : <ServerIcon size={16} />}
              <span className="kx-machines__text">
                <span className="kx-machines__name">
                  <b>{name}</b>
                  <Tag color={isLocal ? undefined : 'blue'}>{isLocal ? '本地' : 'SSH'}</Tag>
                </span>
                <small>{line}</small>
              </span>
              {id === switchingTo ? <LoadingIcon /> : isActive && <CheckIcon size={14} />}
            </button>
          );
        })}
      </div>
      <footer className="kx-machines__foot">
        <Button type="text" size="small" icon={<SettingsIcon size={14} />} onClick={onOpenRemoteSettings}>
          管理远端机器 (SSH)
        </Button>
      </footer>
    </div>
  );
}

/** Focuses the entry after one frame, once the enclosing popover is visible. */
function takeFocus(entry: HTMLElement | null): void {
  // As a module-level function this ref keeps its identity, so React doesn't call it on every
  // render and focus isn't pulled back to the active entry. React passes null when the entry
  // unmounts, which `?.` tolerates.
  requestAnimationFrame(() => entry?.focus());
}
