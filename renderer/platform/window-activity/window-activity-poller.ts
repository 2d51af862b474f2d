const POLL_INTERVAL_MS = 10_000;
// A restored window comes into view and into focus one after the other: that is one return.
const SAME_RETURN_MS = 500;

/**
 * Calls back while somebody can see the result: at once, whenever the window comes back into view or into
 * focus, and from then on in intervals while it is in use. Gives the function that ends it.
 */
export function startWindowActivityPoller(callback: () => void): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  let lastReturn = -SAME_RETURN_MS;

  const isVisible = () => document.visibilityState === 'visible';
  const isInUse = () => isVisible() && document.hasFocus();
  const stopTimer = () => clearInterval(timer);
  const restartTimer = () => {
    stopTimer();
    // Focus can also go without an event.
    if (isInUse()) timer = setInterval(() => (isInUse() ? callback() : stopTimer()), POLL_INTERVAL_MS);
  };
  const onReturn = () => {
    restartTimer();
    const now = performance.now();
    if (!isVisible() || now - lastReturn < SAME_RETURN_MS) return;
    lastReturn = now;
    callback();
  };
  const onVisibilityChange = () => (isVisible() ? onReturn() : stopTimer());

  window.addEventListener('focus', onReturn);
  window.addEventListener('blur', stopTimer);
  document.addEventListener('visibilitychange', onVisibilityChange);
  restartTimer();
  callback();

  return () => {
    stopTimer();
    window.removeEventListener('focus', onReturn);
    window.removeEventListener('blur', stopTimer);
    document.removeEventListener('visibilitychange', onVisibilityChange);
  };
}
