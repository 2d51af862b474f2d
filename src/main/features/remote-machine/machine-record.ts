import { randomUUID } from 'node:crypto';
import type { MachineAddress, RemoteMachine, SaveMachineInput } from '@shared/machines';
import type { ReachedMachine } from './check-machine';

/** Finds the saved machine that an input refers to: by id, or else by address. */
export function findSavedMachine(
  machines: readonly RemoteMachine[],
  id: string | undefined,
  address: MachineAddress,
): RemoteMachine | undefined {
  if (id) return machines.find((machine) => machine.id === id);
  return machines.find(
    ({ host, port, username = '' }) =>
      host === address.host && port === address.port && username === (address.username ?? ''),
  );
}

/** Builds the stored record of a machine after a successful test, with fields in file order. */
export function machineRecord(
  input: Pick<SaveMachineInput, 'name' | 'source'>,
  address: MachineAddress & { port: number },
  reached: ReachedMachine,
  existing?: RemoteMachine,
): RemoteMachine {
  return {
    host: address.host,
    id: existing?.id ?? randomUUID(),
    identityFile: address.identityFile,
    lastLatencyMs: reached.latencyMs,
    name: input.name?.trim() || existing?.name || reached.hostname || address.host,
    port: address.port,
    remoteHomeDir: reached.homeDir,
    remoteHostname: reached.hostname,
    remotePlatform: reached.platform,
    source: input.source,
    username: address.username,
    verifiedAt: new Date().toISOString(),
  };
}

export function withNewFacts(machine: RemoteMachine, reached: ReachedMachine): RemoteMachine {
  return machineRecord({ source: machine.source }, machine, reached, machine);
}
