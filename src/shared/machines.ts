export const LOCAL_MACHINE_ID = 'local';

type MachineSource = 'manual' | 'ssh-config';

/** How ssh reaches a machine. */
export interface MachineAddress {
  host: string;
  port?: number;
  username?: string;
  identityFile?: string;
}

/** A saved machine that the last connection test reached. */
export interface RemoteMachine extends MachineAddress {
  id: string;
  name: string;
  port: number;
  lastLatencyMs: number;
  remoteHomeDir: string;
  remoteHostname: string;
  remotePlatform: string;
  source: MachineSource;
  verifiedAt: string;
}

export interface SshConfigHost {
  alias: string;
  hostName?: string;
  user?: string;
  port?: number;
  identityFile?: string;
}

export interface MachinesState {
  /** "local" or the id of a saved machine. */
  activeMachineId: string;
  machines: RemoteMachine[];
  sshConfigHosts: SshConfigHost[];
}

export type MachineInput = MachineAddress;

export interface SaveMachineInput extends MachineInput {
  id?: string;
  name?: string;
  source: MachineSource;
  activate: boolean;
}

export interface MachineTestResult {
  ok: boolean;
  message: string;
  hostname?: string;
  platform?: string;
  homeDir?: string;
  latencyMs?: number;
}

export interface MachineActionResult {
  ok: boolean;
  message: string;
  machine?: RemoteMachine;
  state: MachinesState;
}

/** A list that was read from a machine. */
export interface MachineList<Item> {
  items: Item[];
  /**
   * Why the machine can't be read now. The items are then those of the last successful read, if there was one, or
   * those outside the folder that can't be read.
   */
  failure?: string;
}

/** No machine means the local one. */
export const machineIdOf = (machine: { id: string } | null | undefined): string =>
  machine?.id ?? LOCAL_MACHINE_ID;
