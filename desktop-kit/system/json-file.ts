import { randomBytes } from 'node:crypto';
import { renameSync, statSync } from 'node:fs';
import { chmod, copyFile, mkdir, open, readdir, readlink, realpath, rm, stat } from 'node:fs/promises';
import { basename, dirname, join, resolve } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { textFor } from '../services/interface-language';
import { explainFullDisk } from './full-disk';
import { readTextFileIfPresent } from './regular-file';
import { runSerially } from './run-serially';
import { unreadableFiles } from './unreadable-files';

const TEMPORARY_SUFFIX = /^(\d+)\.(\d+)\.\w+\.tmp$/;

/** Our own files are readable by their owner alone. */
export const OWNER_ONLY = 0o600;

const ANYONE_WRITES = 0o222;

// Backups and virus scanners may read a file for several seconds.
const OPEN_ELSEWHERE_LIMIT_MS = 10_000;

type Content<T> =
  | { state: 'present'; value: T; isPartial: boolean }
  | { state: 'missing' | 'damaged' }
  | { state: 'unreadable'; error: Error };

/**
 * A store in one JSON file. An unusable file reads as empty. The next write backs up a corrupt file, or one of
 * which only a part was read, under another name, and never overwrites an unreadable one. The file is parsed once
 * for all callers until it changes, so what they get is frozen.
 */
export class JsonFile<T> {
  #parsed?: { version: string; content: Content<T> };

  /**
   * `parse` gets undefined for an empty store and throws for a document that isn't one of ours. It calls `leaveOut`
   * for a part that it can't read.
   */
  constructor(
    readonly path: string,
    private readonly parse: (raw: unknown, leaveOut: () => void) => T,
  ) {}

  async read(): Promise<T> {
    return this.#valueOf(await this.#loadAndReport());
  }

  /** Reads, changes and writes atomically. Nothing is written if `change` returns its argument. */
  update(change: (current: T) => T | Promise<T>): Promise<T> {
    return inTurn(this.path, async () => {
      const content = await this.#loadAndReport();
      if (content.state === 'unreadable') throw content.error;
      const current = this.#valueOf(content);
      const next = await change(current);
      if (next === current) return next;
      if (isDamaged(content)) await copyFile(this.path, `${this.path}.damaged-${Date.now()}`);
      await replaceFile(this.path, `${JSON.stringify(next, null, 2)}\n`, { mode: OWNER_ONLY });
      return next;
    });
  }

  async #loadAndReport(): Promise<Content<T>> {
    const content = await this.#load();
    if (content.state === 'unreadable' || isDamaged(content)) unreadableFiles.report(this.path);
    return content;
  }

  async #load(): Promise<Content<T>> {
    const version = versionOf(this.path);
    if (version && this.#parsed?.version === version) return this.#parsed.content;
    let text: string | null;
    try {
      text = await readTextFileIfPresent(this.path);
    } catch (error) {
      return { state: 'unreadable', error: error as Error };
    }
    if (text === null) return { state: 'missing' };
    try {
      let isPartial = false;
      const leaveOut = () => {
        isPartial = true;
      };
      const value = frozen(this.parse(JSON.parse(text), leaveOut));
      // A change since `version` was read leads to another one, and so to another parse.
      this.#parsed = { version, content: { state: 'present', value, isPartial } };
      return this.#parsed.content;
    } catch {
      return { state: 'damaged' };
    }
  }

  #valueOf(content: Content<T>): T {
    return content.state === 'present' ? content.value : this.parse(undefined, () => {});
  }
}

/** Whether a write would drop something that the file still has. */
function isDamaged<T>(content: Content<T>): boolean {
  return content.state === 'damaged' || (content.state === 'present' && content.isPartial);
}

/** Another program has written to the file since it was read. */
export class FileChangedError extends Error {
  override readonly name = 'FileChangedError';

  constructor(path: string) {
    super(
      textFor(
        `${path} 刚被其他程序修改，未写入`,
        `${path} was just changed by another program. It was kept.`,
      ),
    );
  }
}

export interface ReplaceOptions {
  /** Without it, an existing file retains its permissions. */
  mode?: number;
  /**
   * For files of other programs: the text that the new one was made from, or null for no file. Any other text, and
   * a read-only file, is kept.
   */
  basedOn?: string | null;
  platform?: NodeJS.Platform;
}

/** Replaces a file's content atomically, following a symbolic link. */
export async function replaceFile(path: string, text: string, options: ReplaceOptions = {}): Promise<void> {
  const target = await fileBehind(path);
  const oldMode = await modeOf(target);
  const isOurs = options.basedOn === undefined;
  if (!isOurs && oldMode !== undefined && !(oldMode & ANYONE_WRITES)) {
    throw new Error(textFor(`${target} 为只读文件，未写入`, `${target} is read-only. It was kept.`));
  }
  const mode = options.mode ?? oldMode ?? OWNER_ONLY;
  await removeLeftovers(target);
  const temporary = `${target}.${process.pid}.${Date.now()}.${randomName()}.tmp`;
  try {
    await mkdir(dirname(target), { recursive: true });
    const file = await open(temporary, 'wx', mode);
    try {
      await file.writeFile(text, 'utf8');
      await file.sync();
    } finally {
      await file.close();
    }
    // The umask may have cleared permission bits at creation.
    await chmod(temporary, mode);
    const { basedOn, platform = process.platform } = options;
    const requireText = basedOn === undefined ? () => {} : await checkOf(target, basedOn);
    await moveOver(temporary, target, { requireText, platform });
  } catch (error) {
    await rm(temporary, { force: true }).catch(() => {});
    throw explainFullDisk(error, dirname(target));
  }
}

/** Serialises the operations on one file. */
export function inTurn<T>(path: string, step: () => Promise<T>): Promise<T> {
  return runSerially(resolve(path), step);
}

/** On Windows the move fails for as long as another program, a virus scanner say, reads the old file. */
async function moveOver(
  temporary: string,
  target: string,
  { requireText, platform }: { requireText: () => void; platform: NodeJS.Platform },
): Promise<void> {
  // Synchronous, so that another program has next to no time between the check and the move.
  const move = () => {
    requireText();
    renameSync(temporary, target);
  };
  if (platform !== 'win32') return move();
  const deadline = performance.now() + OPEN_ELSEWHERE_LIMIT_MS;
  for (let delayMs = 20; ; delayMs = Math.min(2 * delayMs, 500)) {
    try {
      return move();
    } catch (cause) {
      if (cause instanceof FileChangedError) throw cause;
      if (performance.now() > deadline) {
        throw new Error(`${target} can't be saved while another program has it open.`, { cause });
      }
      await wait(delayMs);
    }
  }
}

/** Returns a quick check that throws once the file has another text than this one. */
async function checkOf(path: string, text: string | null): Promise<() => void> {
  const version = versionOf(path);
  const requireVersion = () => {
    if (versionOf(path) !== version) throw new FileChangedError(path);
  };
  if ((await readTextFileIfPresent(path)) !== text) throw new FileChangedError(path);
  return requireVersion;
}

function versionOf(path: string): string {
  const facts = statSync(path, { bigint: true, throwIfNoEntry: false });
  return facts ? [facts.ino, facts.size, facts.mtimeNs, facts.ctimeNs].join() : '';
}

function frozen<T>(value: T): T {
  if (typeof value === 'object' && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const member of Object.values(value)) frozen(member);
  }
  return value;
}

async function fileBehind(path: string): Promise<string> {
  try {
    return await realpath(path);
  } catch {
    // Follow a dangling link too, so that the file is created at its target.
    const link = await readlink(path).catch(() => null);
    return link === null ? path : resolve(dirname(path), link);
  }
}

/** A process that is killed while it writes leaves its temporary file behind. */
async function removeLeftovers(target: string): Promise<void> {
  const [folder, prefix] = [dirname(target), `${basename(target)}.`];
  for (const name of await readdir(folder).catch((): string[] => [])) {
    const parts = name.startsWith(prefix) && TEMPORARY_SUFFIX.exec(name.slice(prefix.length));
    if (!parts || isStillWriting(Number(parts[1]), Number(parts[2]))) continue;
    await rm(join(folder, name), { force: true }).catch(() => {});
  }
}

function isStillWriting(pid: number, since: number): boolean {
  // In a container, successive processes get the same id.
  if (pid === process.pid) return since >= performance.timeOrigin;
  try {
    return process.kill(pid, 0);
  } catch (error) {
    return (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}

async function modeOf(path: string): Promise<number | undefined> {
  const facts = await stat(path).catch(() => null);
  return facts ? facts.mode & 0o777 : undefined;
}

function randomName(): string {
  return randomBytes(4).readUInt32BE().toString(36).slice(0, 6);
}
