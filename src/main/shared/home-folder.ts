import { homedir } from 'node:os';
import { join } from 'node:path';

/** Names the server that the product's command line and plug-ins use, on every machine. */
export const KXCLI_CONF_PATH = '~/.quorindale/kxcli.conf';

/** Replaces a leading "~" with the home directory. */
export function expandHome(path: string, home = homedir()): string {
  return /^~($|[/\\])/.test(path) ? join(home, path.slice(1)) : path;
}

/** Returns the folder that all of the product's programs share on this machine. */
export function productFolder(): string {
  return join(homedir(), '.quorindale');
}

/** Returns the folder for our own files: the application's data folder, or else the product folder. */
export function storeFolder(userDataPath: string | undefined): string {
  return userDataPath || productFolder();
}
