/** Returns the size of a pane that was stored under the key, if any. */
export function readStoredSize(key: string): number | undefined {
  try {
    const size = Number(localStorage.getItem(key));
    return Number.isFinite(size) && size > 0 ? size : undefined;
  } catch {
    return undefined;
  }
}

export function storeSize(key: string, size: number): void {
  try {
    localStorage.setItem(key, String(size));
  } catch {
    // Without storage the size lasts until the page is closed.
  }
}
