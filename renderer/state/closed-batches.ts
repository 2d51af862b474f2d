import type { BatchSnapshot } from '@shared/batch';

// Lasts until the window closes, as the results in the main process do.
const KEY = 'kx-closed-batch-';

/** Returns null for a batch that has ended, and keeps its result away from later loads of the page. */
export function closeIfEnded(batch: BatchSnapshot | null): BatchSnapshot | null {
  if (batch?.status === 'running') return batch;
  if (batch) sessionStorage.setItem(KEY + batch.domain, batch.jobId);
  return null;
}

/** Leaves out closed results, since the main process sends the last one of each domain to every page that loads. */
export const unlessClosed = (listener: (batch: BatchSnapshot) => void) => (batch: BatchSnapshot) => {
  if (sessionStorage.getItem(KEY + batch.domain) !== batch.jobId) listener(batch);
};
