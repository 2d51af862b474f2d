import { wait } from '@shared/wait';
import type { KxClient } from '@workspace-ui/client/kx-client';
import { isMissingResourceError } from '@workspace-ui/client/kx-client-error';
import { readStat } from '@workspace-ui/server/files';

const QUERY_INTERVAL_MS = 600;
/** Gives up after about 12 seconds. The task center goes on showing the import's progress. */
const MAX_QUERIES = 20;

/**
 * The server names an imported resource at once, but creates it later in a background task.
 * Resolves to true when the URI can be opened, and to false if that takes too long or `signal` aborts.
 */
export async function waitUntilCreated(client: KxClient, uri: string, signal: AbortSignal): Promise<boolean> {
  return becomesTrue(async () => !(await isMissing(client, uri, signal)), signal);
}

/** Asks for about 12 seconds at most. */
export async function becomesTrue(ask: () => Promise<boolean>, signal?: AbortSignal): Promise<boolean> {
  for (let query = 0; query < MAX_QUERIES && !signal?.aborted; query++) {
    if (await ask()) return !signal?.aborted;
    await wait(QUERY_INTERVAL_MS);
  }
  return false;
}

/** Any other failure is left to the file browser, which shows it with a retry button. */
const isMissing = (client: KxClient, uri: string, signal: AbortSignal): Promise<boolean> =>
  readStat(client, uri, { signal }).then(() => false, isMissingResourceError);
