import { isUtf8 } from 'node:buffer';
import { closeSync, constants, fstatSync, openSync, readFileSync } from 'node:fs';
import { type FileHandle, open, readFile } from 'node:fs/promises';

// Without this flag, opening a FIFO waits for a writer, and the waiting thread keeps the process from ending.
const WITHOUT_WAITING = constants.O_RDONLY | (constants.O_NONBLOCK ?? 0);

/** Opens a file for reading. Throws for a FIFO, a device or a directory. */
export async function openRegularFile(path: string): Promise<FileHandle> {
  const file = await open(path, WITHOUT_WAITING);
  if ((await file.stat()).isFile()) return file;
  await file.close();
  throw notRegular(path);
}

export function openRegularFileSync(path: string): number {
  const file = openSync(path, WITHOUT_WAITING);
  if (fstatSync(file).isFile()) return file;
  closeSync(file);
  throw notRegular(path);
}

/** Reads UTF-8, or the UTF-16 that PowerShell writes. Drops the byte order mark, which no parser expects. */
export async function readTextFile(path: string): Promise<string> {
  const file = await openRegularFile(path);
  const bytes = await file.readFile().finally(() => file.close());
  const isUtf16 = bytes[0] === 0xff && bytes[1] === 0xfe;
  return new TextDecoder(isUtf16 ? 'utf-16le' : 'utf-8').decode(bytes);
}

/** Whether the text that was read from the file has lost characters, because the file isn't UTF-8. */
export async function isGarbled(path: string, text: string): Promise<boolean> {
  return text.includes('\uFFFD') && !isUtf8(await readFile(path));
}

/** Returns null for a missing file. Throws for one that exists but can't be read. */
export async function readTextFileIfPresent(path: string): Promise<string | null> {
  try {
    return await readTextFile(path);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return null;
    throw error;
  }
}

export function readRegularFileSync(path: string): Buffer {
  const file = openRegularFileSync(path);
  try {
    return readFileSync(file);
  } finally {
    closeSync(file);
  }
}

const notRegular = (path: string) =>
  Object.assign(new Error(`Not a regular file: ${path}`), { code: 'EINVAL' });
