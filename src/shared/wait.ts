/** Without a time, only lets the event loop run its other tasks. */
export const wait = (ms = 0): Promise<void> => new Promise((resolve) => setTimeout(resolve, ms));
