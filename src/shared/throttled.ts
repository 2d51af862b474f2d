/** Publishes at most once an interval, and the latest state soon after a change. `stop` cancels what waits. */
export function throttled(intervalMs: number, publishNow: () => void) {
  let last = Number.NEGATIVE_INFINITY;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const publish = () => {
    clearTimeout(timer);
    timer = undefined;
    last = performance.now();
    publishNow();
  };
  return {
    publish,
    request() {
      const wait = last + intervalMs - performance.now();
      if (wait <= 0) publish();
      else timer ??= setTimeout(publish, wait);
    },
    stop: () => clearTimeout(timer),
  };
}
