/*
 * Starts the features and opens the main window side by side, and resolves once both are done. The
 * bridge and its router come first because both halves depend on them: the features receive the
 * router, and the window's script receives the bridge's secret. The window half waits for the
 * browser's first answer on its pipe, and has the splash give a reason if that takes too long.
 * Either half's failure rejects the whole call.
 */
import { readFile } from 'node:fs/promises';
import { type BridgeSettings, PAGE_ORIGIN } from '@bridge/wire';
import { Logger } from '@nestjs/common';
import type { BrowserProcess } from './browser/browser-process';
import { BROWSER_VARIABLE } from './browser/find-browser';
import type { DesktopApplication } from './config';
import { BridgeServer } from './ipc/bridge-server';
import { IpcRouter } from './ipc/router';
import { startModules } from './module-tree';
import type { PageServer } from './page/page-server';
import { SystemExternalService } from './services/external';
import type { DesktopRuntimeEnvironment } from './services/runtime-environment';
import type { SystemWindowService } from './services/window';
import type { Shutdown } from './shutdown';
import { MainWindow } from './window/main-window';

// A slow computer may need longer, so the wait goes on.
const ANSWER_LIMIT_MS = 10_000;
const SILENT_BROWSER =
  "The browser doesn't let the application control it: if its policy RemoteDebuggingAllowed forbids that, " +
  `have it allowed or name another browser in ${BROWSER_VARIABLE}.`;

export interface StartedApplication {
  application: DesktopApplication;
  browser: BrowserProcess;
  server: PageServer;
  windows: SystemWindowService;
  shutdown: Shutdown;
  environment: DesktopRuntimeEnvironment;
  bridgeScript: string;
}

/** Replaces the splash with the page while the features start. */
export async function openApplication(started: StartedApplication): Promise<void> {
  const { application, browser, server, windows, shutdown, environment } = started;
  const { config } = application;
  const logger = new Logger('Desktop');
  // An unhandled rejection in a feature must not close the application.
  process.on('unhandledRejection', (reason) => logger.error(reason));
  // The monitor event only observes. The error is logged as fatal, and Node.js still ends the
  // process as it would without this listener.
  process.on('uncaughtExceptionMonitor', (error) => logger.fatal(error));
  const external = new SystemExternalService(environment);
  const openLink = (url: string) => {
    // A link to the page's own origin is dropped here. An address that can't be parsed passes this
    // test and is left to openUrl.
    if (URL.canParse(url) && new URL(url).origin === PAGE_ORIGIN) return;
    // The log gets the cause only, since the address may hold a secret.
    external
      .openUrl(url)
      .catch((error) => logger.warn(`A link was not opened: ${(error.cause ?? error).message}`));
  };

  // Unset until openWindow finishes, so the bridge's callback reads it at call time and skips it
  // if a connection comes earlier.
  let window: MainWindow | undefined;
  const router = new IpcRouter();
  const bridge = new BridgeServer(router, { connected: () => window?.connected(), openLink });
  // The page server answers 503 on the bridge's path until it has a handler, so attaching comes
  // before the window opens.
  bridge.attach(server);

  const startFeatures = async () => {
    const [module, plugins] = await Promise.all([application.module(), application.plugins()]);
    const starting = startModules({ application: module, plugins, environment, windows, router });
    // Registered before the wait, so that a shutdown during the start waits for the modules and
    // then closes them.
    shutdown.add(async () => (await starting).close());
    await starting;
  };
  const openWindow = async () => {
    const silence = setTimeout(() => {
      console.error(SILENT_BROWSER);
      logger.error(SILENT_BROWSER);
      // This changes only what the next request for the splash gets. The splash reloads itself
      // after 11 seconds, so the reason appears without any control over the browser.
      server.showSilentBrowser();
    }, ANSWER_LIMIT_MS);
    await browser.pipe.answered();
    clearTimeout(silence);
    const { minWidth, minHeight } = config.window;
    const settings: BridgeSettings = {
      secret: bridge.secret,
      platform: environment.platform,
      minWidth,
      minHeight,
    };
    const script = await readFile(started.bridgeScript, 'utf8');
    // The braces around the script keep BRIDGE_SETTINGS a block-scoped constant, so it doesn't
    // become a global name in the page.
    window = await MainWindow.open(browser, {
      security: config.security,
      recovery: config.recovery,
      script: `{ const BRIDGE_SETTINGS = ${JSON.stringify(settings)};\n${script}\n}`,
      openLink,
      downloadEnded: (outcome) => windows.reportDownload(outcome),
      log: (message) => logger.warn(message),
    });
    windows.setMainWindow(window);
    window.onClosed(() => shutdown.run());
  };
  await Promise.all([startFeatures(), openWindow()]);
}
