import { SSH_PORT } from '@renderer/components/machines/ssh-address';
import type { MachineAddress } from '@shared/machines';

export interface MachineFormValues {
  name: string;
  host: string;
  username: string;
  /** Null while the field is being edited and holds no number. */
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

/** Empty fields are omitted, so that the ssh configuration applies. */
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
