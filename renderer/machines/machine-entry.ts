import type { MachinesState, RemoteMachine } from '@shared/machines';

type MachineLine = Pick<RemoteMachine, 'host' | 'port' | 'remotePlatform' | 'username'>;

const SSH_PORT = 22;

/** The saved machine that is scanned now; none when it is this one. */
export const activeRemoteMachine = ({
  activeMachineId,
  machines,
}: MachinesState): RemoteMachine | undefined => machines.find(({ id }) => id === activeMachineId);

/** Where a saved machine is reached and what runs on it; what goes without saying is left out. */
export function machineAddressLine(machine: MachineLine): string {
  const { host, port, remotePlatform, username } = machine;
  const user = username ? `${username}@` : '';
  const ownPort = port && port !== SSH_PORT ? `:${port}` : '';
  return [`${user}${host}${ownPort}`, remotePlatform].filter(Boolean).join(' · ');
}
