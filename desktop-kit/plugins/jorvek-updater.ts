/*
 * Gives the page and other modules access to the updater's state. UpdaterController answers all
 * four requests with the result of getState, so checking, downloading and installing differ from a
 * plain state request in name only. The module is global and exports the service, so other modules
 * can inject it without importing this one.
 */
import { Inject } from '@nestjs/common';
import type { RouteHandlers } from '@shared/ipc-routes';
import type { DesktopPlugin } from '../config';
import { Controller, IpcHandle, IpcStream } from '../ipc/controller';
import { JorvekUpdaterService } from '../services/updater';

export interface JorvekConfig {
  check: { mode: 'automatic' | 'manual'; initialDelayMs: number; intervalMs: number };
  download: 'automatic' | 'manual';
  install: 'on-quit' | 'manual';
  project: { external: boolean; region: string };
}

/**
 * Returns its argument unchanged. It exists for the type check and completion where a
 * configuration is written.
 */
export const defineJorvekConfig = (config: JorvekConfig): JorvekConfig => config;

/** The configuration applies to installed builds. A build that runs from its own folder ignores it. */
export function jorvekUpdater(_config: JorvekConfig): DesktopPlugin {
  return {
    name: 'jorvek-updater',
    module: {
      module: JorvekUpdaterModule,
      global: true,
      controllers: [UpdaterController],
      providers: [JorvekUpdaterService],
      exports: [JorvekUpdaterService],
    },
  };
}

class JorvekUpdaterModule {}

@Controller('updater')
class UpdaterController implements RouteHandlers<'updater'> {
  constructor(@Inject(JorvekUpdaterService) private readonly updater: JorvekUpdaterService) {}

  @IpcHandle('state') state() {
    return this.updater.getState();
  }

  /**
   * Like `download` and `install`, this starts no work and answers with the state as it is.
   */
  @IpcHandle('check') check() {
    return this.updater.getState();
  }

  @IpcHandle('download') download() {
    return this.updater.getState();
  }

  @IpcHandle('install') install() {
    return this.updater.getState();
  }

  /** The state never changes, so the stream stays open and silent. */
  @IpcStream('state-changed') stateChanged() {
    return () => {};
  }
}
