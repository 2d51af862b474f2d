import { textIn } from '@renderer/language/pick-text';
import type { MachinesState } from '@shared/machines';
import { activeRemoteMachine } from './machine-entry';
import { UnknownState, type UnknownStateProps } from './unknown-state';

interface UnreadMachineProps extends Omit<UnknownStateProps, 'title' | 'source'> {
  machinesState: MachinesState;
  /** Whether lists from an earlier read are on the page. */
  hasOldLists: boolean;
}

/** Says that the active machine can't be read now, and that the lists below are old. */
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
              `暂时无法读取 ${name}，显示的是上次读取的内容`,
              `Can't read ${name} now. This is what was read before.`,
            )
          : text(`暂时无法读取 ${name}，其中的内容未知`, `Can't read ${name} now. Its contents are unknown.`)
      }
    />
  );
}
