export const MAIN_WINDOW_NAME = 'main';

export interface DesktopWindow {
  isDestroyed(): boolean;
  removeAllListeners(event: 'close'): void;
  bringToFront(): Promise<void>;
}

/** The features start while the window opens, so it may not be there yet. */
export class SystemWindowService {
  #main?: DesktopWindow;

  setMainWindow(window: DesktopWindow): void {
    this.#main = window;
  }

  find(name: string): DesktopWindow | null {
    return (name === MAIN_WINDOW_NAME && this.#main) || null;
  }

  showMainWindow(): void {
    this.#main?.bringToFront().catch(() => {});
  }
}
