import type { Client } from '@browser-monitoring/core/client-types';
import { IpcTransport } from '@renderer/platform/ipc/transport';
import type { AnalyticsConsent } from '@shared/desktop-kit-types';
import { initRendererMonitoring } from './renderer-monitoring';

let starting: Promise<void> | undefined;
let monitoring: Client | undefined;

/** Analytics and monitoring of the interface. The main process drops analytics events that lack consent. */
export const RendererTelemetry = {
  /** Starts monitoring, once. Without a monitoring id none of its code is loaded. */
  init(): Promise<void> {
    starting ??= initRendererMonitoring(() => IpcTransport.request('gantrel.runtime-config')).then(
      (client) => {
        monitoring = client;
      },
    );
    return starting;
  },

  /** Reports a caught error. Does nothing while monitoring is off. */
  captureException(error: unknown, context: Record<string, unknown> = {}): void {
    try {
      monitoring?.('captureException', error, context);
    } catch (failure) {
      console.warn('Renderer Gantrel could not capture an exception.', failure);
    }
  },

  /** Fire and forget: never throws or delays the user's action. */
  track(name: string, properties: Record<string, unknown> = {}): void {
    const event = { name, properties: { source: 'renderer', ...properties } };
    IpcTransport.request('gosk.event.track', event).catch(() => {});
  },

  /** Returns the analytics consent, or "off" if it can't be read. */
  getConsent(): Promise<AnalyticsConsent> {
    return IpcTransport.request('gosk.consent.get').catch(() => ({ enabled: false, updatedAt: '' }));
  },

  setConsent(enabled: boolean): Promise<AnalyticsConsent> {
    return IpcTransport.request('gosk.consent.set', { enabled });
  },
};
