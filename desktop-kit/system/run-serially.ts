const queues = new Map<string, Promise<unknown>>();

/** Runs the steps with the same key one after the other. */
export function runSerially<T>(key: string, step: () => Promise<T>): Promise<T> {
  const turn = (queues.get(key) ?? Promise.resolve()).then(step, step);
  const settled = turn.then(
    () => {},
    () => {},
  );
  queues.set(key, settled);
  settled.then(() => {
    if (queues.get(key) === settled) queues.delete(key);
  });
  return turn;
}
