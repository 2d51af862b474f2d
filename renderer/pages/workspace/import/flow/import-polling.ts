import { wait } from '@shared/wait';

const QUERY_INTERVAL_MS = 600;

/** An import is followed for about 12 seconds. After that, the task center shows its progress. */
export const MAX_QUERIES = 20;

export const waitForNextQuery = (): Promise<void> => wait(QUERY_INTERVAL_MS);
