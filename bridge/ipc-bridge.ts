import {
  type IpcBridge,
  type IpcFrameListener,
  type IpcResponse,
  type IpcStreamFrame,
  RESERVED_CHANNEL_PREFIX,
  STREAM_CLOSE_CHANNEL,
  STREAM_OPEN_CHANNEL,
} from '@shared/ipc-protocol';
import { ONE_TIME_STREAMS } from '@shared/ipc-routes';
import type { PageMessage } from './wire';

/** The connection to the main process. While it is closed, messages are dropped and calls wait. */
export interface Connection {
  call(route: string, input: unknown, signal?: AbortSignal): Promise<unknown>;
  send(message: PageMessage): void;
  listen(listener: ConnectionListener): void;
}

export interface ConnectionListener {
  opened(): void;
  lost(error: Error): void;
  frame(frame: unknown): void;
  event(route: string, payload: unknown): void;
}

interface OpenStream {
  route: string;
  input: unknown;
  listener: IpcFrameListener;
}

/** The operations of `window.desktop.ipc`. */
export function createIpcBridge(connection: Connection): IpcBridge {
  const streams = new Map<string, OpenStream>();
  const eventListeners = new Map<string, Set<(payload: unknown) => void>>();
  let lastSubscription = 0;

  const open = (subscriptionId: string, { route, input }: OpenStream) =>
    connection.send({ channel: STREAM_OPEN_CHANNEL, subscriptionId, route, input });

  const deliver = (frame: unknown) => {
    if (!isFrame(frame)) return;
    const stream = streams.get(frame.subscriptionId);
    if (frame.type !== 'next') streams.delete(frame.subscriptionId);
    stream?.listener(frame);
  };

  connection.listen({
    opened() {
      for (const [id, stream] of streams) open(id, stream);
    },
    lost(error) {
      // State streams resume after a reconnect, but a stream of a server response can't.
      for (const [subscriptionId, { route }] of [...streams]) {
        if (!ONE_TIME_STREAMS.has(route)) continue;
        deliver({
          subscriptionId,
          type: 'error',
          error: { code: 'CONNECTION_LOST', message: error.message },
        });
      }
    },
    frame: deliver,
    event: (route, payload) => eventListeners.get(route)?.forEach((listener) => void listener(payload)),
  });

  return {
    async request(route, input, signal) {
      const answer = await connection.call(route, input, signal);
      return isResponse(answer)
        ? answer
        : { ok: false, error: { code: 'INVALID_RESPONSE', message: 'Invalid IPC response' } };
    },

    openStream(route, input, listener) {
      const subscriptionId = String(++lastSubscription);
      const stream = { route, input, listener };
      streams.set(subscriptionId, stream);
      open(subscriptionId, stream);
      return subscriptionId;
    },

    closeStream(subscriptionId) {
      streams.delete(subscriptionId);
      connection.send({ channel: STREAM_CLOSE_CHANNEL, subscriptionId });
    },

    onEvent(route, listener) {
      if (!route.trim()) throw new Error('IPC event route must not be empty');
      if (route.startsWith(RESERVED_CHANNEL_PREFIX)) {
        throw new Error('Reserved Desktop Kit IPC channels cannot be observed as events');
      }
      const own = (payload: unknown) => listener(payload);
      const listeners = eventListeners.get(route) ?? new Set();
      eventListeners.set(route, listeners.add(own));
      return () => void listeners.delete(own);
    },
  };
}

function isResponse(value: unknown): value is IpcResponse {
  if (typeof value !== 'object' || value === null || !('ok' in value)) return false;
  return (value.ok === true && 'value' in value) || (value.ok === false && 'error' in value);
}

function isFrame(value: unknown): value is IpcStreamFrame {
  const { subscriptionId, type } = (value ?? {}) as Partial<IpcStreamFrame>;
  return typeof subscriptionId === 'string' && ['next', 'error', 'complete'].includes(type ?? '');
}
