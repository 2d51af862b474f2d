import type { DesktopWindow } from '@desktop-kit/services/window';

export interface MenuItem {
  label?: string;
  role?: 'appMenu' | 'close' | 'editMenu' | 'viewMenu' | 'windowMenu';
  type?: 'separator';
  accelerator?: string;
  click?: () => void;
  submenu?: MenuItem[];
}

/** The shell's application menu API. A shell that lacks one of these methods has no menu. */
export interface MenuFacility {
  buildFromTemplate?(template: MenuItem[]): unknown;
  setApplicationMenu?(menu: unknown): void;
}

/** A shell's updater as a source of events. */
export interface UpdaterFacility {
  on?(event: string, listener: () => void): unknown;
  off?(event: string, listener: () => void): unknown;
  removeListener?(event: string, listener: () => void): unknown;
}

const UPDATE_QUIT_EVENT = 'before-quit-for-update';

function buildMacApplicationMenuTemplate(appName: string, showMainWindow: () => void): MenuItem[] {
  return [
    { label: appName, role: 'appMenu' },
    {
      label: 'File',
      submenu: [
        { label: 'New Window', accelerator: 'CmdOrCtrl+N', click: showMainWindow },
        { type: 'separator' },
        { role: 'close' },
      ],
    },
    { role: 'editMenu' },
    { role: 'viewMenu' },
    { role: 'windowMenu' },
  ];
}

/** Returns true if the menu was installed. */
export function installMacApplicationMenu(
  appName: string,
  showMainWindow: () => void,
  platform: NodeJS.Platform = process.platform,
  menu: MenuFacility = {},
): boolean {
  if (platform !== 'darwin' || !menu.buildFromTemplate || !menu.setApplicationMenu) return false;
  menu.setApplicationMenu(menu.buildFromTemplate(buildMacApplicationMenuTemplate(appName, showMainWindow)));
  return true;
}

/**
 * Lets an update quit the application. The updater closes the windows first, which a main window that hides
 * on close would block. Returns a function that uninstalls the adapter.
 */
export function installMacUpdateQuitAdapter(
  getMainWindow: () => DesktopWindow | null,
  platform: NodeJS.Platform = process.platform,
  updater: UpdaterFacility = {},
): () => void {
  if (platform !== 'darwin' || !updater.on) return () => {};
  const dropCloseListeners = () => {
    const window = getMainWindow();
    if (window && !window.isDestroyed()) window.removeAllListeners('close');
  };
  updater.on(UPDATE_QUIT_EVENT, dropCloseListeners);
  return () => {
    if (updater.off) updater.off(UPDATE_QUIT_EVENT, dropCloseListeners);
    else updater.removeListener?.(UPDATE_QUIT_EVENT, dropCloseListeners);
  };
}
