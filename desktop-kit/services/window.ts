import type { DownloadOutcome } from '@shared/desktop-kit-types';

export const MAIN_WINDOW_NAME = 'main';

export interface DesktopWindow {
  isDestroyed(): boolean;
  removeAllListeners(event: 'close'): void;
  bringToFront(): Promise<void>;
}

/** Gives access to the main window, which may not exist yet while the features start. */
export class SystemWindowService {
  #main?: DesktopWindow;
  #downloadWatchers = new Set<(outcome: DownloadOutcome) => void>();

  setMainWindow(window: DesktopWindow): void {
    this.#main = window;
  }

  find(name: string): DesktopWindow | null {
    return (name === MAIN_WINDOW_NAME && this.#main) || null;
  }

  showMainWindow(): void {
    this.#main?.bringToFront().catch(() => {});
  }

  reportDownload(outcome: DownloadOutcome): void {
    for (const watcher of this.#downloadWatchers) watcher(outcome);
  }

  /** Calls the watcher at the end of each download. Returns a function that ends this. */
  watchDownloads(watcher: (outcome: DownloadOutcome) => void): () => void {
    this.#downloadWatchers.add(watcher);
    return () => void this.#downloadWatchers.delete(watcher);
  }
}
