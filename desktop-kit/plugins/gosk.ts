/*
 * Records product events in the log if the event is listed and the user has consented. Events come
 * from other features through `track`, or from the page through GoskController, and both ways end
 * in `record`, which applies the rules. The consent is kept in a JSON file and looked up for each
 * listed event, so a changed choice applies to the next one.
 */
import { join } from 'node:path';
import { JsonFile } from '@desktop-kit/system/json-file';
import { Inject, Logger } from '@nestjs/common';
import type { AnalyticsConsent, AnalyticsEvent } from '@shared/desktop-kit-types';
import type { RouteHandlers } from '@shared/ipc-routes';
import { booleanField, fieldsOf, isRecord, textField } from '@shared/untyped-input';
import type { DesktopPlugin } from '../config';
import { Controller, IpcException, IpcHandle } from '../ipc/controller';
import { ANALYTICS_CLIENT, type AnalyticsClient } from '../services/analytics';
import { DesktopRuntimeEnvironment } from '../services/runtime-environment';

export interface GoskConfig {
  /**
   * Names as callers give them, without the prefix.
   */
  allowedEvents: string[];
  allowedProperties: string[];
  appId: number;
  appName: string;
  channel: string;
  /** Applies until the user makes a choice. */
  defaultEnabled: boolean;
  eventPrefix: string;
}

/** Product analytics. Its events stay on this machine, in the log. */
export function gosk(config: GoskConfig): DesktopPlugin {
  // ANALYTICS_CLIENT is an alias of GoskClient, not a second instance, so the controller and other
  // modules share one client. Only the alias is exported.
  return {
    name: 'gosk',
    module: {
      module: GoskModule,
      global: true,
      controllers: [GoskController],
      providers: [
        {
          provide: GoskClient,
          inject: [DesktopRuntimeEnvironment],
          useFactory: ({ userDataPath }: DesktopRuntimeEnvironment) => new GoskClient(config, userDataPath),
        },
        { provide: ANALYTICS_CLIENT, useExisting: GoskClient },
      ],
      exports: [ANALYTICS_CLIENT],
    },
  };
}

class GoskModule {}

export class GoskClient implements AnalyticsClient {
  #logger = new Logger('Gosk');
  #consent: JsonFile<AnalyticsConsent>;

  constructor(
    private readonly config: GoskConfig,
    userDataPath: string,
  ) {
    this.#consent = new JsonFile(join(userDataPath, 'kx-desktop-analytics.json'), (raw) => {
      // With nothing stored, the configured default applies. Stored content without a boolean
      // `enabled` throws, so it is never taken for a consent.
      if (raw === undefined) return { enabled: config.defaultEnabled, updatedAt: '' };
      const enabled = booleanField(fieldsOf(raw), 'enabled');
      if (enabled === undefined) throw new Error('not a consent');
      return { enabled, updatedAt: textField(fieldsOf(raw), 'updatedAt') ?? '' };
    });
  }

  async track(name: string, properties?: Record<string, unknown>): Promise<void> {
    // Drops the result, so a caller of `track` doesn't learn whether the event was recorded.
    await this.record({ name, properties });
  }

  /** Returns true if the event is on the allow list and the user has consented. */
  async record({ name, properties = {} }: AnalyticsEvent): Promise<boolean> {
    const { allowedEvents, allowedProperties, appId, appName, channel, eventPrefix } = this.config;
    // The name is tested first, so an event that isn't listed doesn't cause a read of the consent.
    if (!allowedEvents.includes(name) || !(await this.consent()).enabled) return false;
    // Unlisted properties are dropped without rejecting the event. If only "page" is allowed, {
    // page: 1, user: 2 } is logged as { page: 1 }.
    const allowed = Object.entries(properties).filter(([key]) => allowedProperties.includes(key));
    this.#logger.log(`${eventPrefix}_${name}`, { appId, appName, channel, ...Object.fromEntries(allowed) });
    return true;
  }

  consent(): Promise<AnalyticsConsent> {
    return this.#consent.read();
  }

  setConsent(enabled: boolean): Promise<AnalyticsConsent> {
    // Replaces the stored choice whatever it was, with the current time in UTC.
    return this.#consent.update(() => ({ enabled, updatedAt: new Date().toISOString() }));
  }
}

@Controller('gosk')
export class GoskController implements RouteHandlers<'gosk'> {
  constructor(@Inject(GoskClient) private readonly client: GoskClient) {}

  @IpcHandle('event.track') async eventTrack(input: unknown) {
    const { name, properties } = fieldsOf(input);
    // A malformed event is answered as not accepted, whereas consent.set rejects a malformed
    // choice with an error. Properties that aren't a record count as none.
    if (typeof name !== 'string') return { accepted: false };
    return {
      accepted: await this.client.record({ name, properties: isRecord(properties) ? properties : {} }),
    };
  }

  @IpcHandle('consent.get') consentGet() {
    return this.client.consent();
  }

  @IpcHandle('consent.set') consentSet(input: unknown) {
    const enabled = booleanField(fieldsOf(input), 'enabled');
    if (enabled === undefined) throw new IpcException('INVALID_ARGUMENT', 'enabled must be true or false');
    return this.client.setConsent(enabled);
  }
}
