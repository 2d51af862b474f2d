import { type BrowserConfig, getReportUrl, type Transport } from '../config/browser-config';
import type { MonitoringEvent } from '../core/events';
import { beaconTransport } from './transports';

interface BatchSenderOptions {
  transport: Transport;
  endpoint: string;
  size?: number;
  /** How long after the last event a batch that isn't full is sent, in milliseconds. */
  wait?: number;
}

export type BatchSender = ReturnType<typeof createBatchSender>;

export const DEFAULT_SENDER_SIZE = 20;

/** Collects events and posts them together. A batch that fails is not sent again. */
export function createBatchSender({ transport, endpoint, size = 10, wait = 1000 }: BatchSenderOptions) {
  let queue: MonitoringEvent[] = [];
  let timer: ReturnType<typeof setTimeout> | undefined;
  let onFailure: ((error: Error, data: string) => void) | undefined;
  let onSuccess: ((data: string) => void) | undefined;

  const getBatchData = () => (queue.length ? batchBody(queue) : '');

  function clear(): void {
    clearTimeout(timer);
    queue = [];
  }

  function flush(): void {
    const data = getBatchData();
    clear();
    if (data) {
      transport.post({
        url: endpoint,
        data,
        fail: (error) => onFailure?.(error, data),
        success: () => onSuccess?.(data),
      });
    }
  }

  return {
    getBatchData,
    clear,
    flush,
    send(event: MonitoringEvent): void {
      clearTimeout(timer);
      if (queue.push(event) >= size) flush();
      else timer = setTimeout(flush, wait);
    },
    fail(callback: typeof onFailure): void {
      onFailure = callback;
    },
    success(callback: typeof onSuccess): void {
      onSuccess = callback;
    },
    getSize: () => size,
    setSize(next: number): void {
      size = next;
    },
    getWait: () => wait,
    setWait(next: number): void {
      wait = next;
    },
    getEndpoint: () => endpoint,
    setEndpoint(next: string): void {
      endpoint = next;
    },
  };
}

/** The client's sender. From when the page is left until it shows again, events go out at once as beacons. */
export function createBrowserSender({ transport, domain }: BrowserConfig): BatchSender {
  const sender = createBatchSender({ transport, endpoint: getReportUrl(domain), size: DEFAULT_SENDER_SIZE });
  const sendBeacon = (data: string) => data && beaconTransport.post({ url: sender.getEndpoint(), data });
  let isLeaving = false;

  window.addEventListener('pagehide', () => {
    if (!transport.useBeacon) return sender.flush();
    isLeaving = true;
    sendBeacon(sender.getBatchData());
    sender.clear();
  });
  document.addEventListener('visibilitychange', () => {
    if (document.visibilityState === 'visible') isLeaving = false;
  });
  return { ...sender, send: (event) => (isLeaving ? sendBeacon(batchBody([event])) : sender.send(event)) };
}

const batchBody = (list: MonitoringEvent[]) => JSON.stringify({ ev_type: 'batch', list });
