/*
 * Logs the main process's CPU and memory use at an interval, and gives the page's client its
 * monitoring settings. GantrelMonitor does both: its timer runs from module start to module end,
 * while GantrelController passes requests for the settings on to it. The settings carry a device
 * id that is kept in a file across runs. Monitoring can be turned off, but the page still gets a
 * complete answer that says so.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { JsonFile } from '@desktop-kit/system/json-file';
import { Inject, Logger, type LogLevel, type OnModuleDestroy, type OnModuleInit } from '@nestjs/common';
import type { BlankScreenConfig, GantrelRuntimeConfig } from '@shared/desktop-kit-types';
import type { RouteHandlers } from '@shared/ipc-routes';
import { fieldsOf, textField } from '@shared/untyped-input';
import type { DesktopPlugin } from '../config';
import { Controller, IpcHandle } from '../ipc/controller';
import { DesktopRuntimeEnvironment } from '../services/runtime-environment';
import type { LogTransport } from './file-log';

export type GantrelConfig =
  | { enabled: false }
  | {
      /**
       * May be left out, so only an explicit false turns monitoring off. The checks below compare
       * with false for that reason.
       */
      enabled?: true;
      bid: string;
      /** Errors of the main process are always logged, and reach the transport through the log. */
      crash: { enabled: boolean };
      errors: { enabled: boolean };
      performance: { cpu: boolean; memory: boolean; intervalMs: number };
      renderer: { blankScreen: Pick<BlankScreenConfig, 'autoDetect' | 'rootSelector' | 'screenshot'> };
    };

/**
 * Accepts lowercase digits only, in groups of 8, 4, 4, 4 and 12.
 */
const UUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/;

/** Writes error reports to a separate local log. */
export const gantrelLogTransport = ({ level }: { level: LogLevel }): LogTransport => ({
  name: 'gantrel',
  level,
});

/**
 * Crash and performance monitoring. The main process reports to the log; the page's client fetches its
 * settings from here.
 */
export function gantrel(config: GantrelConfig): DesktopPlugin {
  return {
    name: 'gantrel',
    module: {
      module: GantrelModule,
      controllers: [GantrelController],
      providers: [
        {
          provide: GantrelMonitor,
          inject: [DesktopRuntimeEnvironment],
          useFactory: (environment: DesktopRuntimeEnvironment) => new GantrelMonitor(config, environment),
        },
      ],
    },
  };
}

class GantrelModule {}

export class GantrelMonitor implements OnModuleInit, OnModuleDestroy {
  #logger = new Logger('Gantrel');
  #timer?: NodeJS.Timeout;
  #device: JsonFile<{ deviceId: string }>;
  // Used for this run if an id can't be stored.
  #newDevice = { deviceId: randomUUID() };

  constructor(
    private readonly config: GantrelConfig,
    private readonly environment: DesktopRuntimeEnvironment,
  ) {
    // With nothing stored, the result has no usable id and #ownDevice puts a new one in its place.
    // Stored content without a valid id throws instead.
    this.#device = new JsonFile(join(environment.userDataPath, 'kx-desktop-device.json'), (raw) => {
      const deviceId = textField(fieldsOf(raw), 'deviceId') ?? '';
      if (raw !== undefined && !UUID.test(deviceId)) throw new Error('not a device id');
      return { deviceId };
    });
  }

  onModuleInit(): void {
    if (this.config.enabled === false) return;
    const { cpu, memory, intervalMs } = this.config.performance;
    let before = process.cpuUsage();
    // The timer is unreferenced, so it doesn't keep the process alive by itself.
    this.#timer = setInterval(() => {
      const { user, system } = process.cpuUsage(before);
      before = process.cpuUsage();
      // CPU time comes in microseconds: dividing by 1000 gives milliseconds, and the share of the
      // interval times 100 gives percent, hence the 10. With an interval of 60,000 ms, 3,000,000
      // µs give 300,000 / 60,000 = 5 percent. Work on several cores at once can exceed 100. A
      // measurement that is switched off adds no field.
      this.#logger.debug('Performance', {
        ...(cpu && { cpuPercent: Math.round((user + system) / 10 / intervalMs) }),
        ...(memory && { memoryBytes: process.memoryUsage.rss() }),
      });
    }, intervalMs).unref();
  }

  onModuleDestroy(): void {
    // Does nothing if monitoring is off and no timer was set.
    clearInterval(this.#timer);
  }

  async runtimeConfig(): Promise<GantrelRuntimeConfig> {
    const { config, environment } = this;
    const common = {
      deviceId: (await this.#ownDevice()).deviceId,
      env: runningAs(process.env),
      release: environment.version,
    };
    if (config.enabled === false) {
      return { ...common, bid: '', enabled: false, renderer: { blankScreen: false } };
    }
    // The configured values come last and win over these two defaults.
    const blankScreen = { partialShot: true, threshold: 1.5, ...config.renderer.blankScreen };
    return { ...common, bid: config.bid, enabled: true, renderer: { blankScreen } };
  }

  #ownDevice(): Promise<{ deviceId: string }> {
    // Keeps a stored id and otherwise stores the new one. If reading or writing fails, the same
    // new id is returned on each call, so it stays constant within a run.
    return this.#device
      .update((stored) => (stored.deviceId ? stored : this.#newDevice))
      .catch(() => this.#newDevice);
  }
}

@Controller('gantrel')
class GantrelController implements RouteHandlers<'gantrel'> {
  constructor(@Inject(GantrelMonitor) private readonly monitor: GantrelMonitor) {}

  @IpcHandle('runtime-config') runtimeConfig() {
    return this.monitor.runtimeConfig();
  }
}

function runningAs({ KX_DESKTOP_DEVELOPMENT, NODE_ENV }: NodeJS.ProcessEnv): GantrelRuntimeConfig['env'] {
  // The development variable wins over NODE_ENV, and everything except "test" then counts as
  // production.
  if (KX_DESKTOP_DEVELOPMENT === '1') return 'development';
  return NODE_ENV === 'test' ? 'test' : 'production';
}
