import type { MachinesState, RemoteMachine } from '@shared/machines';
import { sshAddress } from './ssh-address';

type MachineLine = Pick<RemoteMachine, 'host' | 'port' | 'remotePlatform' | 'username'>;

/** Returns the active saved machine, if the local one isn't active. */
export const activeRemoteMachine = ({
  activeMachineId,
  machines,
}: MachinesState): RemoteMachine | undefined => machines.find(({ id }) => id === activeMachineId);

/** Describes a saved machine's address and platform, omitting default values. */
export const machineAddressLine = ({ host, port, remotePlatform, username }: MachineLine): string =>
  [sshAddress({ host, port, user: username }), remotePlatform].filter(Boolean).join(' · ');
