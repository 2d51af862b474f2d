const CHECKS_PER_LIMIT = 4;

/**
 * Calls `hung` when the page has been unresponsive for the given time. It counts checks instead of reading
 * the clock, which jumps when the machine wakes from sleep.
 */
export function watchForHang(
  signOfLife: () => Promise<unknown>,
  limitMs: number,
  hung: () => void,
): () => void {
  let missed = 0;
  let asking = false;
  const timer = setInterval(() => {
    if (asking && ++missed === CHECKS_PER_LIMIT) return hung();
    if (asking) return;
    asking = true;
    missed = 0;
    // A closed page is detected elsewhere.
    signOfLife()
      .catch(() => {})
      .finally(() => {
        asking = false;
      });
  }, limitMs / CHECKS_PER_LIMIT);
  return () => clearInterval(timer);
}
