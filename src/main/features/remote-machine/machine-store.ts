import { JsonFile } from '@desktop-kit/system/json-file';
import { LOCAL_MACHINE_ID, machineIdOf, type RemoteMachine } from '@shared/machines';
import { fieldsOf, isRecord, readList, textField, withFieldTypes } from '@shared/untyped-input';
import { DEFAULT_SSH_PORT } from './machine-input';

export interface StoredMachines {
  /** "local" or the id of one of the machines. */
  activeMachineId: string;
  /** The newest first. */
  machines: RemoteMachine[];
  version: 1;
}

/** The saved machines: read once, then cached in memory and written after every change. */
export class MachineStore {
  #file: JsonFile<StoredMachines>;
  #current?: Promise<StoredMachines>;

  constructor(path: string) {
    this.#file = new JsonFile(path, parseStoredMachines);
  }

  /** While the file can't be read there are no machines, and each call tries again. */
  read(): Promise<StoredMachines> {
    // Unlike `read`, a no-op update distinguishes an unreadable file from an empty one.
    this.#current ??= this.#file
      .update((stored) => stored)
      .catch(() => {
        this.#current = undefined;
        return this.#file.read();
      });
    return this.#current;
  }

  /** Throws if the file can't be read or written, and then changes nothing. */
  async change(change: (current: StoredMachines) => StoredMachines): Promise<void> {
    const next = await this.#file.update(change);
    this.#current = Promise.resolve(next);
  }
}

const MACHINE_FIELDS = {
  name: 'string',
  port: 'number',
  username: 'string',
  identityFile: 'string',
  lastLatencyMs: 'number',
  remoteHomeDir: 'string',
  remoteHostname: 'string',
  remotePlatform: 'string',
  verifiedAt: 'string',
} as const satisfies Partial<Record<keyof RemoteMachine, 'string' | 'number'>>;

function parseStoredMachines(raw: unknown, leaveOut: () => void): StoredMachines {
  if (raw !== undefined && !isRecord(raw)) throw new Error('not a list of machines');
  const { machines: stored, activeMachineId } = fieldsOf(raw);
  const machines = readList(stored, readMachine, leaveOut);
  const active = machines.find(({ id }) => id === activeMachineId);
  return { activeMachineId: machineIdOf(active), machines, version: 1 };
}

/** A new machine comes first, a known one keeps its place. */
export function withMachine(
  { machines, activeMachineId, version }: StoredMachines,
  machine: RemoteMachine,
  activate: boolean,
): StoredMachines {
  const isKnown = machines.some(({ id }) => id === machine.id);
  return {
    activeMachineId: activate ? machine.id : activeMachineId,
    machines: isKnown
      ? machines.map((saved) => (saved.id === machine.id ? machine : saved))
      : [machine, ...machines],
    version,
  };
}

export function withoutMachine(
  { machines, activeMachineId, version }: StoredMachines,
  id: string,
): StoredMachines {
  return {
    activeMachineId: activeMachineId === id ? LOCAL_MACHINE_ID : activeMachineId,
    machines: machines.filter((machine) => machine.id !== id),
    version,
  };
}

function readMachine(raw: unknown): RemoteMachine | null {
  const fields = fieldsOf(raw);
  const id = textField(fields, 'id');
  const host = textField(fields, 'host');
  if (!id || !host) return null;
  const known = withFieldTypes(fields, MACHINE_FIELDS) as Partial<RemoteMachine>;
  return { name: host, port: DEFAULT_SSH_PORT, ...known, id, host } as RemoteMachine;
}
