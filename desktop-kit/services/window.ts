export const MAIN_WINDOW_NAME = 'main';

export interface DesktopWindow {
  isDestroyed(): boolean;
  removeAllListeners(event: 'close'): void;
}

export class SystemWindowService {
  find(_name: string): DesktopWindow | null {
    return null;
  }

  showMainWindow(): void {}
}
