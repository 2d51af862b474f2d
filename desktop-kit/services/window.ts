export const MAIN_WINDOW_NAME = 'main';

export interface DesktopWindow {
  isDestroyed(): boolean;
  removeAllListeners(event: 'close'): void;
  bringToFront(): Promise<void>;
}

/** Gives access to the main window, which may not exist yet while the features start. */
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
