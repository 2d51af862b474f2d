import { JsonFile } from '@desktop-kit/system/json-file';
import { runSerially } from '@desktop-kit/system/run-serially';
import { LOCAL_MACHINE_ID, machineIdOf, type RemoteMachine } from '@shared/machines';
import { fieldsOf, isRecord } from '@shared/untyped-input';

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
  #loading?: Promise<StoredMachines>;
  #current?: StoredMachines;

  constructor(path: string) {
    this.#file = new JsonFile(path, parseStoredMachines);
  }

  async read(): Promise<StoredMachines> {
    this.#loading ??= this.#file.read();
    const loaded = await this.#loading;
    // Assign only if still unset: a change may have happened during the read.
    this.#current ??= loaded;
    return this.#current;
  }

  /** Throws if the file can't be written, and then changes nothing. */
  async change(change: (current: StoredMachines) => StoredMachines): Promise<void> {
    await runSerially(`change of ${this.#file.path}`, async () => {
      const next = change(await this.read());
      await this.#file.update(() => next);
      this.#current = next;
    });
  }
}

function parseStoredMachines(raw: unknown): StoredMachines {
  if (raw !== undefined && !isRecord(raw)) throw new Error('not a list of machines');
  const { machines: stored, activeMachineId } = fieldsOf(raw);
  const machines = Array.isArray(stored) ? stored.filter(isMachine) : [];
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

function isMachine(value: unknown): value is RemoteMachine {
  return isRecord(value) && typeof value.id === 'string' && typeof value.host === 'string';
}
