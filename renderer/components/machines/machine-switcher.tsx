/*
 * Shows the current target machine on a button that opens the machine list in a popover, and
 * carries out the switch that the user picks there. Two pieces of state steer it: whether the
 * popover is open, and the id of the machine being switched to, which locks the list meanwhile.
 * Choosing the active machine merely closes the popover.
 */
import './machine-switcher.css';
import { useNotices } from '@renderer/components/actions/notices';
import { ChevronIcon } from '@renderer/components/icons/line-icons';
import { type ActionResult, outcomeOf } from '@renderer/state/action-outcome';
import type { MachinesState } from '@shared/machines';
import { Popover } from '@ui-base/controls/floating/popover';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useState } from 'react';
import { activeRemoteMachine } from './machine-entry';
import { MachineList } from './machine-list';

export interface MachineSwitcherProps {
  machinesState: MachinesState;
  onSwitchMachine: (machineId: string) => Promise<ActionResult>;
  onOpenRemoteSettings: () => void;
}

/** Shows the active machine and lets the user switch to another. */
export function MachineSwitcher({
  machinesState,
  onSwitchMachine,
  onOpenRemoteSettings,
}: MachineSwitcherProps) {
  const [isOpen, setOpen] = useState(false);
  const [switchingTo, setSwitchingTo] = useState<string>();
  const { notify } = useNotices();
  const remote = activeRemoteMachine(machinesState);

  const switchTo = async (machineId: string) => {
    // Set before waiting, so that the list is disabled during the switch. It is cleared for every
    // outcome, including a rejected promise, which `outcomeOf` turns into a failed result;
    // otherwise the list would stay locked.
    setSwitchingTo(machineId);
    const { ok, text, stayed } = await outcomeOf(onSwitchMachine(machineId));
    setSwitchingTo(undefined);
    // A `stayed` outcome ends here, with the list left open and no notice. A failure also keeps
    // the list open for another try, but is announced.
    if (stayed) return;
    if (ok) setOpen(false);
    notify({ ok, stayed, text: text || (ok ? '已切换目标机器，正在重新扫描…' : '切换机器失败') });
  };

  const hint = remote
    ? `当前扫描远端机器：${remote.name}（${remote.host}），点击切换`
    : '当前扫描本机，点击切换至远端 SSH 机器';
  return (
    <Tooltip content={isOpen ? '' : <span lang="zh-CN">{hint}</span>} placement="bottom">
      <span className="kx-machine-switcher">
        <Popover
          trigger="click"
          placement="bottom"
          alignment="start"
          className="kx-machines"
          open={isOpen}
          onOpenChange={setOpen}
          content={
            <MachineList
              machinesState={machinesState}
              switchingTo={switchingTo}
              onChoose={(machineId, isActive) => (isActive ? setOpen(false) : void switchTo(machineId))}
              onOpenRemoteSettings={() => {
                // The popover closes first, so it isn't left open over the settings.
                setOpen(false);
                onOpenRemoteSettings();
              }}
            />
          }
        >
          <button
            type="button"
            className="kx-machine-switcher__trigger"
            data-remote={remote !== undefined || undefined}
            lang="zh-CN"
          >
            <span>{remote ? `SSH · ${remote.name}` : '本机'}</span>
            <ChevronIcon size={14} />
          </button>
        </Popover>
      </span>
    </Tooltip>
  );
}
