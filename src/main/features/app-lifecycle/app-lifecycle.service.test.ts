/*
 * Tests the life cycle service and the macOS helpers with fake windows, menus and updaters, so no
 * desktop shell is needed. The helpers take the platform as an argument, which lets the macOS
 * cases run on other systems.
 */
import { EventEmitter } from 'node:events';
import type { AnalyticsClient } from '@desktop-kit/services/analytics';
import type { DesktopWindow, SystemWindowService } from '@desktop-kit/services/window';
import { Logger } from '@nestjs/common';
import { fake } from '@testing/fake';
import { expect, test, vi } from 'vitest';
import { AppLifecycleService } from './app-lifecycle.service';
import { installMacApplicationMenu, installMacUpdateQuitAdapter, type MenuItem } from './mac-window-menu';

/**
 * The flag is fixed at creation, and `removeAllListeners` is a mock so that a test can see which
 * events were cleared.
 */
const window = (destroyed = false) => ({
  isDestroyed: () => destroyed,
  removeAllListeners: vi.fn(),
  bringToFront: async () => {},
});

test('start and end are recorded, and a failing client is only a warning', async () => {
  // The service creates its own logger, so the spies sit on the prototype.
  const warn = vi.spyOn(Logger.prototype, 'warn').mockImplementation(() => {});
  vi.spyOn(Logger.prototype, 'log').mockImplementation(() => {});
  // Only the first call rejects. The start therefore causes the one warning, and the shutdown
  // event still goes out.
  const track = vi.fn<AnalyticsClient['track']>().mockRejectedValueOnce(new Error('offline'));
  const service = new AppLifecycleService({ track });
  await service.onApplicationBootstrap();
  await service.onApplicationShutdown();
  expect(track.mock.calls).toEqual([['application_started'], ['application_shutdown_started']]);
  expect(warn.mock.calls).toEqual([['Analytics event "application_started" could not be recorded']]);
});

test('the main window is shown only when there is one', () => {
  const showMainWindow = vi.fn();
  const restore = (found: DesktopWindow | null) =>
    new AppLifecycleService(
      null,
      fake<SystemWindowService>({ find: () => found, showMainWindow }),
    ).restoreMainWindow();
  // Array elements are evaluated from left to right, so the count is read after `restore` has run.
  expect([restore(null), showMainWindow.mock.calls.length]).toEqual([false, 0]);
  expect([restore(window()), showMainWindow.mock.calls.length]).toEqual([true, 1]);
});

test('the macOS menu has a "New Window" that shows the window', () => {
  const show = vi.fn();
  const setApplicationMenu = vi.fn<(menu: unknown) => void>();
  // Returning the template unchanged lets the test read the menu's entries from the call to
  // `setApplicationMenu`.
  const menu = { buildFromTemplate: (template: MenuItem[]) => template, setApplicationMenu };
  expect(installMacApplicationMenu('Q', show, 'darwin', menu)).toBe(true);
  const [application, file] = setApplicationMenu.mock.calls[0]![0] as MenuItem[];
  file!.submenu![0]!.click!();
  expect([application!.label, show.mock.calls.length]).toEqual(['Q', 1]);

  expect(installMacApplicationMenu('Q', show, 'linux', menu)).toBe(false);
  expect(installMacApplicationMenu('Q', show, 'darwin', { setApplicationMenu })).toBe(false);
  // Both refusals above must leave the menu alone, so the count stays at the one call from the
  // first installation.
  expect(setApplicationMenu).toHaveBeenCalledTimes(1);
});

test("an update's quit gets past a window that only hides, until the adapter is removed", () => {
  const updater = new EventEmitter();
  const main = window();
  const gone = window(true);
  // Three adapters listen to one updater: for a live window, a destroyed one and none. `emit`
  // calls the listeners synchronously, so an error in one of them would fail the test.
  const remove = installMacUpdateQuitAdapter(() => main, 'darwin', updater);
  installMacUpdateQuitAdapter(() => gone, 'darwin', updater);
  installMacUpdateQuitAdapter(() => null, 'darwin', updater);
  updater.emit('before-quit-for-update');
  expect(main.removeAllListeners.mock.calls).toEqual([['close']]);
  expect(gone.removeAllListeners).not.toHaveBeenCalled();

  // This removes the first adapter's listener only. The other two still run on the second event
  // but never touch `main`, so its count stays at 1.
  remove();
  updater.emit('before-quit-for-update');
  expect(main.removeAllListeners).toHaveBeenCalledTimes(1);
});
