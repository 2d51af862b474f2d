/**
 * Resolves in a timeout started by the next animation frame, which lets the browser paint first.
 */
export const waitForNextPaint = (): Promise<void> =>
  new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
