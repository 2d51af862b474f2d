/** Waits for the operation or the timeout, whichever comes first. The operation isn't cancelled. */
export async function raceWithTimeout(operation: Promise<unknown>, ms: number): Promise<void> {
  let timer: NodeJS.Timeout | undefined;
  const timeout = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, ms).unref();
  });
  await Promise.race([operation, timeout]).finally(() => clearTimeout(timer));
}
