import { homedir } from 'node:os';
import { join } from 'node:path';

/** Names the server that the product's command line and plug-ins use, on every machine. */
export const KXCLI_CONF_PATH = '~/.quorindale/kxcli.conf';

/** Puts the home directory in the place of a leading "~". */
export function expandHome(path: string, home = homedir()): string {
  return /^~($|[/\\])/.test(path) ? join(home, path.slice(1)) : path;
}

/** What all of the product's programs share on this machine. */
export function productFolder(): string {
  return join(homedir(), '.quorindale');
}

/** For our own files: the application's data folder, and without one the product's. */
export function storeFolder(userDataPath: string | undefined): string {
  return userDataPath || productFolder();
}
