/*
 * Records the application's start and shutdown with an analytics client and brings the main window
 * back on request. The client, the window service and the environment are all optional, and each
 * method copes with their absence. Nest calls the bootstrap and shutdown hooks, which share the
 * field that holds the function for removing the quit adapter.
 */
import type { AnalyticsClient } from '@desktop-kit/services/analytics';
import { DesktopRuntimeEnvironment } from '@desktop-kit/services/runtime-environment';
import { MAIN_WINDOW_NAME, SystemWindowService } from '@desktop-kit/services/window';
import {
  Inject,
  Injectable,
  Logger,
  type OnApplicationBootstrap,
  type OnApplicationShutdown,
  Optional,
} from '@nestjs/common';
import { installMacApplicationMenu, installMacUpdateQuitAdapter } from './mac-window-menu';

/**
 * A symbol can't collide with another provider's token, so the module and the constructor must
 * both use this one.
 */
export const APP_LIFECYCLE_ANALYTICS = Symbol('analytics client of the application life cycle');

/** Runs the application's start-up and shutdown tasks. */
@Injectable()
export class AppLifecycleService implements OnApplicationBootstrap, OnApplicationShutdown {
  #logger = new Logger(AppLifecycleService.name);
  #removeUpdateQuitAdapter?: () => void;

  constructor(
    @Optional() @Inject(APP_LIFECYCLE_ANALYTICS) private readonly analytics?: AnalyticsClient | null,
    @Optional() @Inject(SystemWindowService) private readonly windows?: SystemWindowService,
    @Optional() @Inject(DesktopRuntimeEnvironment) private readonly environment?: DesktopRuntimeEnvironment,
  ) {}

  async onApplicationBootstrap(): Promise<void> {
    const { windows, environment } = this;
    if (windows) {
      const platform = environment?.platform ?? process.platform;
      installMacApplicationMenu(environment?.name || 'Quorindale', () => this.restoreMainWindow(), platform);
      // The field holds a single remover, so an earlier one has to run before it is overwritten.
      this.#removeUpdateQuitAdapter?.();
      this.#removeUpdateQuitAdapter = installMacUpdateQuitAdapter(
        () => windows.find(MAIN_WINDOW_NAME),
        platform,
      );
    }
    this.#logger.log('Application started');
    await this.#record('application_started');
  }

  async onApplicationShutdown(): Promise<void> {
    this.#removeUpdateQuitAdapter?.();
    this.#removeUpdateQuitAdapter = undefined;
    this.#logger.log('Application shutdown started');
    await this.#record('application_shutdown_started');
  }

  /** Returns false when there is no main window to show. */
  restoreMainWindow(): boolean {
    // A missing window service gives the same answer as a missing window.
    if (!this.windows?.find(MAIN_WINDOW_NAME)) return false;
    this.windows.showMainWindow();
    return true;
  }

  /**
   * Never rejects, whether the client is missing or fails, so analytics can't hold up the start or
   * the shutdown with an error.
   */
  async #record(event: string): Promise<void> {
    try {
      await this.analytics?.track(event);
    } catch {
      this.#logger.warn(`Analytics event "${event}" could not be recorded`);
    }
  }
}
