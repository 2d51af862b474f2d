import { isNotFoundError } from '../../server-requests/compile-request-error';
import { proxyGetResult } from '../../server-requests/proxy-requests';
import { MAX_QUERIES, waitForNextQuery } from './import-polling';

/**
 * The server names an imported resource at once, but creates it later in a background task.
 * Resolves to true when the URI can be opened, and to false if that takes too long or `signal` aborts.
 */
export async function waitUntilCreated(uri: string, signal: AbortSignal): Promise<boolean> {
  for (let query = 0; query < MAX_QUERIES && !signal.aborted; query++) {
    if (!(await isMissing(uri, signal))) return !signal.aborted;
    await waitForNextQuery();
  }
  return false;
}

/** Any other failure is left to the file browser, which shows it with a retry button. */
async function isMissing(uri: string, signal: AbortSignal): Promise<boolean> {
  try {
    await proxyGetResult('/api/v1/fs/stat', { uri }, signal);
    return false;
  } catch (error) {
    return isNotFoundError(error);
  }
}
