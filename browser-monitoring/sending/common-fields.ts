import type { BrowserConfig } from '../config/browser-config';
import type { Client } from '../core/client-types';
import { type ReportedEvent, SDK_NAME, SDK_VERSION } from '../core/events';
import { networkConnection } from './transports';

/** After a slower settings request the server's time is too imprecise to compare with. */
const MAX_CALIBRATION_MS = 700;
/** The server's time may be cached, so a local clock that is only this far ahead is left alone. */
const TOLERATED_LEAD_MS = 600_000;

export const addEnvToSendEvent = (event: ReportedEvent, config?: BrowserConfig): ReportedEvent => ({
  ...event,
  extra: {
    url: location.href,
    timestamp: Date.now(),
    sdk_version: SDK_VERSION,
    sdk_name: SDK_NAME,
    pid: config?.pid ?? '',
    view_id: config?.viewId ?? '',
    ...event.extra,
  },
});

export const addConfigToReportEvent = (event: ReportedEvent, config: BrowserConfig): ReportedEvent => ({
  ...event,
  extra: {
    bid: config.bid,
    user_id: config.userId,
    device_id: config.deviceId,
    session_id: config.sessionId,
    release: config.release,
    env: config.env,
    ...event.extra,
  },
});

export function InjectEnvPlugin(client: Client): void {
  client.on('report', (event) => addEnvToSendEvent(event, client.config()));
  client.on('init', () => {
    const { pid, viewId } = client.config()!;
    for (const { extra = {} } of client.getPreStartQueue()) {
      extra.pid ||= pid;
      extra.view_id ||= viewId;
    }
  });
}

export function InjectConfigPlugin(client: Client): void {
  client.on('beforeBuild', (event) => addConfigToReportEvent(event, client.config()!));
}

export function NetworkTypePlugin(client: Client): void {
  client.on('report', (event) => {
    const { effectiveType, type } = networkConnection() ?? {};
    return { ...event, extra: { ...event.extra, network_type: effectiveType || type || '' } };
  });
}

export function InjectQueryPlugin(client: Client): void {
  client.on('start', () => {
    const sender = client.getSender()!;
    sender.setEndpoint(`${sender.getEndpoint()}?biz_id=${encodeURIComponent(client.config()!.bid)}`);
  });
}

/** Compares the clock with the time in the service's settings, once, and reports a difference as `sdk_offset`. */
export function TimeCalibrationPlugin(client: Client): void {
  client.on('init', () => {
    const askedAt = Date.now();
    client.on('config', function calibrate() {
      const { serverTimestamp } = client.config()!;
      if (typeof serverTimestamp !== 'number' || serverTimestamp <= 0) return;
      client.off('config', calibrate);
      const now = Date.now();
      const sdk_offset = serverTimestamp - (askedAt + now) / 2;
      if (now - askedAt >= MAX_CALIBRATION_MS || (sdk_offset <= 0 && sdk_offset >= -TOLERATED_LEAD_MS))
        return;
      client.on('beforeBuild', (event) => ({ ...event, extra: { ...event.extra, sdk_offset } }));
    });
  });
}
