import { basename, dirname } from 'node:path';
import { PAGE_ORIGIN } from '@bridge/wire';
import type { DownloadOutcome } from '@shared/desktop-kit-types';
// Use the browser build: the Node.js build includes browser downloading, which doubles the start-up code.
import puppeteer, {
  type Browser,
  type CDPSession,
  type Page,
  type Permission,
  type Target,
} from 'puppeteer-core/internal/puppeteer-core-browser.js';
import type { BrowserProcess } from '../browser/browser-process';
import type { DesktopConfig, RendererRecovery as RecoveryConfig } from '../config';
import { STOPPED_PATH } from '../page/page-server';
import type { DesktopWindow } from '../services/window';
import { watchForHang } from './hang-watch';
import { RendererRecovery } from './renderer-recovery';

export interface MainWindowSettings {
  security: DesktopConfig['security'];
  recovery: RecoveryConfig;
  /** Runs in the page before anything else. */
  script: string;
  openLink(url: string): void;
  downloadEnded(outcome: DownloadOutcome): void;
  log(message: string): void;
}

const WHEN_LOADED = `document.readyState === 'complete' ||
  new Promise((loaded) => addEventListener('load', () => loaded(true)))`;

/** The application's one window, which shows our page and nothing else. */
export class MainWindow implements DesktopWindow {
  #recovery: RendererRecovery;
  #stopHangWatch = () => {};

  static async open({ pipe }: BrowserProcess, settings: MainWindowSettings): Promise<MainWindow> {
    const browser = await puppeteer.connect({
      transport: pipe,
      defaultViewport: null,
      // Nothing listens to these events, and each would cross the pipe.
      networkEnabled: false,
      issuesEnabled: false,
      targetFilter: (target) => ['browser', 'tab', 'page'].includes(target.type()),
    });
    const target = await browser.waitForTarget((target) => target.type() === 'page');
    const page = (await target.page())!;
    const window = new MainWindow(browser, page, await page.createCDPSession(), settings);
    await window.#prepare();
    window.#load();
    return window;
  }

  private constructor(
    private readonly browser: Browser,
    private readonly page: Page,
    private readonly session: CDPSession,
    private readonly settings: MainWindowSettings,
  ) {
    this.#recovery = new RendererRecovery(settings.recovery, {
      reload: (reason) => {
        settings.log(`The page is loaded again: ${reason}`);
        this.#load();
      },
      giveUp: (reason) => {
        settings.log(`The page stays closed: ${reason}`);
        this.#show(STOPPED_PATH);
      },
    });
  }

  /** Called when the bridge script has run in a new page. */
  connected(): void {
    this.page.evaluate(WHEN_LOADED).then(
      () => this.#recovery.ready(),
      // The page closed before it finished loading.
      () => {},
    );
    // Prevent navigating back to the splash.
    this.session.send('Page.resetNavigationHistory').catch(() => {});
    this.#watchForHang();
  }

  #watchForHang(): void {
    this.#stopHangWatch();
    this.#stopHangWatch = watchForHang(
      () => this.page.evaluate('0'),
      this.settings.recovery.unresponsiveTimeoutMs,
      () => {
        this.settings.log('The page does not respond');
        // A hung page would block the next load, so crash it. The normal crash recovery then reloads.
        this.session.send('Page.crash').catch(() => {});
      },
    );
  }

  isDestroyed(): boolean {
    return this.page.isClosed();
  }

  /** A no-op: this window has no listeners that could prevent closing. */
  removeAllListeners(): void {}

  async bringToFront(): Promise<void> {
    const id = await this.page.windowId();
    const { windowState } = await this.browser.getWindowBounds(id);
    if (windowState === 'minimized') await this.browser.setWindowBounds(id, { windowState: 'normal' });
    await this.page.bringToFront();
  }

  onClosed(listener: () => void): void {
    this.page.once('close', listener);
  }

  async #prepare(): Promise<void> {
    const { page, browser, session, settings } = this;
    page.on('error', () => {
      this.#stopHangWatch();
      this.#recovery.failed('its process ended');
    });
    // The question before closing blocks the page for as long as the user thinks about it.
    session.on('Page.javascriptDialogOpening', () => this.#stopHangWatch());
    session.on('Page.javascriptDialogClosed', () => this.#watchForHang());
    page.on('framenavigated', (frame) => {
      const left = frame === page.mainFrame() && !frame.url().startsWith(`${PAGE_ORIGIN}/`);
      if (left) this.#show('/');
    });
    browser.on('targetcreated', (target) => this.#refuseWindow(target));
    await Promise.all([
      session.send('Page.enable'),
      this.#watchDownloads(),
      page.evaluateOnNewDocument(settings.script),
      // Unlike its replacement API, this one denies every permission that isn't listed.
      browser
        .defaultBrowserContext()
        .overridePermissions(PAGE_ORIGIN, settings.security.allowedPermissions as Permission[]),
    ]);
  }

  async #watchDownloads(): Promise<void> {
    const session = await this.browser.target().createCDPSession();
    const names = new Map<string, string>();
    session.on('Browser.downloadWillBegin', ({ guid, suggestedFilename }) => {
      names.set(guid, suggestedFilename);
    });
    session.on('Browser.downloadProgress', ({ guid, state, filePath = '' }) => {
      if (state === 'inProgress') return;
      const ok = state === 'completed';
      const name = basename(filePath) || names.get(guid) || '';
      this.settings.downloadEnded({ ok, name, folder: ok && filePath ? dirname(filePath) : '' });
      names.delete(guid);
    });
    await session.send('Browser.setDownloadBehavior', { behavior: 'default', eventsEnabled: true });
  }

  #load(): void {
    this.#recovery.loading();
    this.#show('/');
  }

  /** Not awaited: the bridge reports when the page has loaded. */
  #show(path: string): void {
    this.page.goto(`${PAGE_ORIGIN}${path}`, { waitUntil: [] }).catch(() => {});
  }

  /** Closes a window that got past the page's own guard, and opens its URL externally. */
  async #refuseWindow(target: Target): Promise<void> {
    if (target.type() !== 'page') return;
    this.settings.openLink(target.url());
    await (await target.page())?.close();
  }
}
