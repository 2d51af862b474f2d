import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { textFor } from '@desktop-kit/services/interface-language';
import { readTextFile } from '@desktop-kit/system/regular-file';
import type { LocalContentResult } from '@shared/local-assets';
import { machineIdOf, type RemoteMachine } from '@shared/machines';
import { MAX_TEXT_BYTES } from './text-files';

/** The files of one machine. A null `machine` is the local one. */
export interface FileList<File> {
  machine: RemoteMachine | null;
  files: Map<string, File>;
  /** Why the machine can't be read now. The files are then those of the last successful scan. */
  failure?: string;
}

export type FileScan<File> = { ok: true; files: File[] } | { ok: false; error: string };

interface Services {
  machines?: {
    getActiveMachine(): Promise<RemoteMachine | null>;
    readRemoteFile(machine: RemoteMachine, path: string, maxBytes: number): Promise<LocalContentResult>;
  };
  fileManager?: { showItemInFolder(path: string): void };
}

/** Lists one kind of agent file on the active machine. Each file is returned with the machine that has it. */
export class MachineFiles<File extends { id: string }> {
  /** The last list of each machine. */
  readonly #latest = new Map<string, FileList<File>>();

  constructor(
    private readonly scan: (machine: RemoteMachine | null) => Promise<FileScan<File>>,
    private readonly services: Services,
  ) {}

  async list(): Promise<FileList<File>> {
    return this.#list(await this.#activeMachine());
  }

  /** Returns the cached list, scanning only if there is none for the active machine. */
  async latest(): Promise<FileList<File>> {
    const machine = await this.#activeMachine();
    const known = this.#latest.get(machineIdOf(machine));
    return known?.files.size && !known.failure ? known : this.#list(machine);
  }

  /** Finds a file by id, rescanning if it isn't in the cached list. */
  async find(id: string): Promise<{ machine: RemoteMachine | null; file?: File; failure?: string }> {
    const machine = await this.#activeMachine();
    const file = this.#latest.get(machineIdOf(machine))?.files.get(id);
    if (file) return { machine, file };
    const { files, failure } = await this.#list(machine);
    return { machine, file: files.get(id), failure };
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
    const scan = await this.scan(machine);
    const id = machineIdOf(machine);
    const files = scan.ok
      ? new Map(scan.files.map((file) => [file.id, file]))
      : (this.#latest.get(id)?.files ?? new Map<string, File>());
    const list = { machine, files, ...(!scan.ok && { failure: scan.error }) };
    this.#latest.set(id, list);
    return list;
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

export function notFoundMessage(machine: RemoteMachine | null, what: string, failure?: string): string {
  if (machine && failure) return unreadableMessage(machine, failure);
  return machine ? `未在远端 ${machine.name} 找到对应的${what}` : `未找到对应的本机${what}`;
}

function unreadableMessage({ name }: RemoteMachine, failure: string): string {
  return textFor(`无法读取远端 ${name}：${failure}`, `${name} can't be read: ${failure}`);
}
