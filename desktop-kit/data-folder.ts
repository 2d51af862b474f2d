import { mkdir, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { join, resolve } from 'node:path';

type Environment = Record<string, string | undefined>;

/** Overrides the data folder, so that several instances can run side by side. */
const DATA_FOLDER_VARIABLE = 'KX_DESKTOP_DATA_DIR';

// A start needs this much, and more with a new browser profile.
const NEEDED_BYTES = 1 << 20;

/** Returns the platform's standard folder for application data. */
export function dataFolder(
  name: string,
  platform: NodeJS.Platform = process.platform,
  environment: Environment = process.env,
): string {
  const named = environment[DATA_FOLDER_VARIABLE];
  if (named) return resolve(named);
  if (platform === 'darwin') return join(homedir(), 'Library', 'Application Support', name);
  if (platform === 'win32') return join(environment.APPDATA || join(homedir(), 'AppData', 'Roaming'), name);
  return join(environment.XDG_CONFIG_HOME || join(homedir(), '.config'), name);
}

/** Creates the data folder if necessary. Throws if the application can't write to it. */
export async function prepareDataFolder(folder: string): Promise<void> {
  try {
    await mkdir(folder, { recursive: true, mode: 0o700 });
    // Permission bits don't tell: the disk may be read-only or full, and Windows has other rules.
    const file = join(folder, `write-test-${process.pid}`);
    try {
      await writeFile(file, Buffer.alloc(NEEDED_BYTES));
    } finally {
      await rm(file, { force: true });
    }
  } catch {
    throw new Error(
      `The data folder ${folder} can't be written to. Name another one in ${DATA_FOLDER_VARIABLE}.`,
    );
  }
}
