const counters = { warn: 0, error: 0 };

export const warn = (...parts: unknown[]): void => log('warn', parts);

export const logError = (...parts: unknown[]): void => log('error', parts);

/** Runs `action` and ignores its failure: monitoring must never break the page. */
export function quietly<T>(action: () => T): T | undefined {
  try {
    return action();
  } catch {
    return undefined;
  }
}

function log(channel: keyof typeof counters, parts: unknown[]): void {
  console[channel]('[SDK]', Date.now(), String(counters[channel]++).padStart(8), ...parts);
}
