const CHECKS_PER_LIMIT = 4;

/**
 * Calls `hung` when the page has given no sign of life for that long. It counts its own checks in place
 * of the time, which jumps when the machine wakes up.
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
    // A page that is gone is noticed otherwise.
    signOfLife()
      .catch(() => {})
      .finally(() => {
        asking = false;
      });
  }, limitMs / CHECKS_PER_LIMIT);
  return () => clearInterval(timer);
}
