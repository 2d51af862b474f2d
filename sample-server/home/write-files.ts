import { chmod, mkdir, rm, symlink, utimes, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { HomeFile, HomeLink } from './home-file';

const AT_ONCE = 16;

/** Writes the files one at a time, so that thousands of large ones are never in memory together. */
export async function writeFiles(home: string, files: Iterable<HomeFile | HomeLink>): Promise<void> {
  const waiting = files[Symbol.iterator]();
  const work = async () => {
    for (let next = waiting.next(); !next.done; next = waiting.next()) await write(home, next.value);
  };
  await Promise.all(Array.from({ length: AT_ONCE }, work));
}

async function write(home: string, file: HomeFile | HomeLink): Promise<void> {
  const path = join(home, file.path);
  await mkdir(dirname(path), { recursive: true });
  if ('linkTo' in file) {
    await rm(path, { force: true });
    return symlink(join(home, file.linkTo), path, 'junction');
  }
  const mode = file.secret ? 0o600 : file.executable ? 0o755 : 0o644;
  await writeFile(path, file.content, { mode });
  // The mode passed above applies only to new files.
  await chmod(path, mode);
  if (file.changedAt) await utimes(path, file.changedAt, file.changedAt);
}
