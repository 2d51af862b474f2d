import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { readTextFile } from '@desktop-kit/system/regular-file';
import type { LocalContentResult } from '@shared/local-assets';
import type { RemoteMachine } from '@shared/machines';
import { MAX_TEXT_BYTES } from './text-files';

/** The files of one machine. A null `machine` is the local one. */
export interface FileList<File> {
  machine: RemoteMachine | null;
  files: Map<string, File>;
}

interface Services {
  machines?: {
    getActiveMachine(): Promise<RemoteMachine | null>;
    readRemoteFile(machine: RemoteMachine, path: string, maxBytes: number): Promise<LocalContentResult>;
  };
  fileManager?: { showItemInFolder(path: string): void };
}

/** Lists one kind of agent file on the active machine. Each file is returned with the machine that has it. */
export class MachineFiles<File extends { id: string }> {
  #latest: FileList<File> | null = null;

  constructor(
    private readonly scan: (machine: RemoteMachine | null) => Promise<File[]>,
    private readonly services: Services,
  ) {}

  async list(): Promise<FileList<File>> {
    return this.#list(await this.#activeMachine());
  }

  /** Returns the cached list, scanning only if there is none for the active machine. */
  async latest(): Promise<FileList<File>> {
    const machine = await this.#activeMachine();
    const known = this.#knownOf(machine);
    return known?.files.size ? known : this.#list(machine);
  }

  /** Finds a file by id, rescanning if it isn't in the cached list. */
  async find(id: string): Promise<{ machine: RemoteMachine | null; file?: File }> {
    const machine = await this.#activeMachine();
    const file = this.#knownOf(machine)?.files.get(id) ?? (await this.#list(machine)).files.get(id);
    return { machine, file };
  }

  async read(machine: RemoteMachine | null, path: string): Promise<LocalContentResult> {
    const { machines } = this.services;
    if (machine && machines) return machines.readRemoteFile(machine, path, MAX_TEXT_BYTES);
    try {
      return { ok: true, content: await readTextFile(path) };
    } catch (error) {
      return { ok: false, content: '', error: (error as Error).message };
    }
  }

  /** Shows a file or folder of this machine in the file manager. */
  async reveal(path: string): Promise<{ ok: boolean }> {
    const { fileManager } = this.services;
    if (!fileManager || (await this.#activeMachine()) || !existsSync(path)) return { ok: false };
    fileManager.showItemInFolder(path);
    return { ok: true };
  }

  async #list(machine: RemoteMachine | null): Promise<FileList<File>> {
    const files = await this.scan(machine);
    this.#latest = { machine, files: new Map(files.map((file) => [file.id, file])) };
    return this.#latest;
  }

  #knownOf(machine: RemoteMachine | null): FileList<File> | null {
    return this.#latest?.machine?.id === machine?.id ? this.#latest : null;
  }

  async #activeMachine(): Promise<RemoteMachine | null> {
    return (await this.services.machines?.getActiveMachine()) ?? null;
  }
}

/** The same path on two machines gives two ids. */
export function fileId(machine: RemoteMachine | null, path: string): string {
  return stableId(machine ? `${machine.id}:${path}` : path);
}

export function stableId(text: string): string {
  return createHash('sha1').update(text, 'utf8').digest('hex').slice(0, 12);
}

export function notFoundMessage(machine: RemoteMachine | null, what: string): string {
  return machine ? `未在远端 ${machine.name} 找到对应的${what}` : `未找到对应的本机${what}`;
}
