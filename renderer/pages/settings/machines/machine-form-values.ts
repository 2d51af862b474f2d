import { SSH_PORT } from '@renderer/components/machines/ssh-address';
import type { MachineAddress } from '@shared/machines';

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
  port: SSH_PORT,
  identityFile: '',
};

/** What is left empty is left to the ssh configuration. */
export function machineInput(values: MachineFormValues): MachineAddress & { name?: string } {
  const { name, host, username, port, identityFile } = values;
  return {
    host: host.trim(),
    identityFile: identityFile.trim() || undefined,
    name: name.trim() || undefined,
    port: port ?? SSH_PORT,
    username: username.trim() || undefined,
  };
}
