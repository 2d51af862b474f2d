import { IpcTransport } from '@renderer/platform/ipc/transport';
import type { AnalyticsConsent } from '@shared/kit-records';

/** What the interface tells of its use. The main process keeps only what is allowed and consented to. */
export const RendererTelemetry = {
  /** Never waits and never fails: what the user does goes on in any case. */
  track(name: string, properties: Record<string, unknown> = {}): void {
    const event = { name, properties: { source: 'renderer', ...properties } };
    IpcTransport.request('gosk.event.track', event).catch(() => {});
  },

  /** Off when it can't be read. */
  getConsent(): Promise<AnalyticsConsent> {
    return IpcTransport.request('gosk.consent.get').catch(() => ({ enabled: false, updatedAt: '' }));
  },

  setConsent(enabled: boolean): Promise<AnalyticsConsent> {
    return IpcTransport.request('gosk.consent.set', { enabled });
  },
};
