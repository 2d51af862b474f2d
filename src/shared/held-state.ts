/**
 * How much of a session or memory file the connected server holds: all of it, or not all; nothing that counts,
 * because the extraction of its memories failed or was cancelled; or not known, with the reason.
 */
export type HeldState =
  { state: 'held' | 'missing' | 'failed' | 'cancelled' } | { state: 'unknown'; reason: string };

/** Whether a batch sends it. What the user has cancelled is only sent again by itself. */
export function isPending({ state }: HeldState): boolean {
  return state === 'missing' || state === 'failed';
}
