import type { DesktopGlobal } from '@shared/ipc-protocol';
import { createIpcBridge } from './ipc-bridge';
import { PageConnection } from './page-connection';
import { keepWindow } from './window-keeper';
import { type BridgeSettings, OPEN_LINK_CHANNEL, PAGE_ORIGIN } from './wire';

/** Written around this script by the main process. */
declare const BRIDGE_SETTINGS: BridgeSettings;

// The browser runs this in every frame, also in those with a foreign document.
if (window === window.top && location.href.replace(/[?#].*/, '') === `${PAGE_ORIGIN}/`) {
  const { secret, platform, minWidth, minHeight } = BRIDGE_SETTINGS;
  const connection = new PageConnection(secret);
  const desktop: DesktopGlobal = { platform, ipc: createIpcBridge(connection) };
  Object.defineProperty(window, 'desktop', { value: Object.freeze(desktop), enumerable: true });
  keepWindow({
    platform,
    minWidth,
    minHeight,
    openLink: (url) => connection.send({ channel: OPEN_LINK_CHANNEL, url }),
  });
}
