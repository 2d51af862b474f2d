import type { MachineAddress } from '@shared/machines';

const DEFAULT_SSH_PORT = 22;

export interface MachineFormValues {
  name: string;
  host: string;
  username: string;
  /** Null while another one is typed. */
  port: number | null;
  identityFile: string;
}

export const EMPTY_MACHINE: Readonly<MachineFormValues> = {
  name: '',
  host: '',
  username: '',
  port: DEFAULT_SSH_PORT,
  identityFile: '',
};

/** What is left empty is left to the ssh configuration. */
export function machineInput(values: MachineFormValues): MachineAddress & { name?: string } {
  const { name, host, username, port, identityFile } = values;
  return {
    host: host.trim(),
    identityFile: identityFile.trim() || undefined,
    name: name.trim() || undefined,
    port: port ?? DEFAULT_SSH_PORT,
    username: username.trim() || undefined,
  };
}
