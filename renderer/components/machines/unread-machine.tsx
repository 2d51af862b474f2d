import { textIn } from '@renderer/language/pick-text';
import type { MachinesState } from '@shared/machines';
import { activeRemoteMachine } from './machine-entry';
import { UnknownState, type UnknownStateProps } from './unknown-state';

interface UnreadMachineProps extends Omit<UnknownStateProps, 'title' | 'source'> {
  machinesState: MachinesState;
  /** Whether the page has lists, from an earlier read or from the folders that can be read. */
  hasOldLists: boolean;
}

/** Says that the active machine can't be read now, and that the lists below may be old or incomplete. */
export function UnreadMachine({ machinesState, hasOldLists, ...props }: UnreadMachineProps) {
  const text = textIn(props.language);
  const name = activeRemoteMachine(machinesState)?.name ?? text('本机', 'this machine');
  return (
    <UnknownState
      {...props}
      source="machine"
      title={
        hasOldLists
          ? text(
              `暂时无法完整读取 ${name}，列表可能不全或已过时`,
              `Can't read all of ${name} now. The lists may be incomplete or old.`,
            )
          : text(`暂时无法读取 ${name}，其中的内容未知`, `Can't read ${name} now. Its contents are unknown.`)
      }
    />
  );
}
