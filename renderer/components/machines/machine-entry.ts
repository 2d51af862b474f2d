import type { MachinesState, RemoteMachine } from '@shared/machines';
import { sshAddress } from './ssh-address';

type MachineLine = Pick<RemoteMachine, 'host' | 'port' | 'remotePlatform' | 'username'>;

/** The saved machine that is scanned now; none when it is this one. */
export const activeRemoteMachine = ({
  activeMachineId,
  machines,
}: MachinesState): RemoteMachine | undefined => machines.find(({ id }) => id === activeMachineId);

/** Where a saved machine is reached and what runs on it; what goes without saying is left out. */
export const machineAddressLine = ({ host, port, remotePlatform, username }: MachineLine): string =>
  [sshAddress({ host, port, user: username }), remotePlatform].filter(Boolean).join(' · ');
