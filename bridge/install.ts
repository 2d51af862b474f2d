import type { DesktopGlobal } from '@shared/ipc-protocol';
import { createIpcBridge } from './ipc-bridge';
import { PageConnection } from './page-connection';
import { installWindowGuards } from './window-guards';
import { type BridgeSettings, PAGE_ORIGIN } from './wire';

/** Defined by the wrapper that the main process puts around this script. */
declare const BRIDGE_SETTINGS: BridgeSettings;

// The browser runs this in every frame, also in those with a foreign document.
if (window === window.top && location.href.replace(/[?#].*/, '') === `${PAGE_ORIGIN}/`) {
  const { secret, platform, minWidth, minHeight } = BRIDGE_SETTINGS;
  const connection = new PageConnection(secret);
  const desktop: DesktopGlobal = { platform, ipc: createIpcBridge(connection) };
  Object.defineProperty(window, 'desktop', { value: Object.freeze(desktop), enumerable: true });
  installWindowGuards({
    platform,
    minWidth,
    minHeight,
    openLink: (url) => connection.openLink(url),
  });
}
