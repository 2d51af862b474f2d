import { INTERNAL_ERROR, type IpcError, type IpcResponse, NOT_SENT } from '@shared/ipc-protocol';
import type { StreamSink } from '@shared/ipc-routes';
import { thrownMessage } from '@shared/thrown-values';
import { isNotSent } from '../services/network-failure';
import { controllerPrefix, controllerRoutes, IpcException } from './controller';

type Handler = (input: unknown, signal: AbortSignal) => unknown;
type StreamHandler = (input: unknown, sink: StreamSink<unknown>) => () => void;

/** The reason of a signal that aborts because the page has gone, and not because it cancelled the call. */
export const PAGE_GONE = new DOMException('The page has gone', 'AbortError');

const NEVER_ABORTED = new AbortController().signal;

/** Dispatches each route to its controller method and converts the outcome to a bridge response. */
export class IpcRouter {
  #requests = new Map<string, Handler>();
  #streams = new Map<string, StreamHandler>();

  /** Registers a controller's decorated methods. Throws if a route is already registered. */
  add(controller: object): void {
    const prefix = controllerPrefix(controller.constructor);
    for (const { kind, name, method } of controllerRoutes(controller.constructor)) {
      const route = `${prefix}.${name}`;
      const handlers: Map<string, Handler | StreamHandler> =
        kind === 'request' ? this.#requests : this.#streams;
      if (handlers.has(route)) throw new Error(`Two controllers serve "${route}"`);
      handlers.set(route, (controller as Record<string, Handler>)[method]!.bind(controller));
    }
  }

  /** The signal aborts when the caller no longer waits. Only a handler that reads may always stop then. */
  async request(route: string, input: unknown, signal = NEVER_ABORTED): Promise<IpcResponse> {
    const handler = this.#requests.get(route);
    if (!handler) return { ok: false, error: missingHandler(route) };
    try {
      // JSON would drop an undefined value.
      return { ok: true, value: (await handler(input, signal)) ?? null };
    } catch (error) {
      return { ok: false, error: ipcErrorOf(error) };
    }
  }

  /** Returns a function that cancels the stream. Nothing is sent after it is called. */
  openStream(route: string, input: unknown, listener: StreamListener): () => void {
    const handler = this.#streams.get(route);
    if (!handler) {
      listener.error(missingHandler(route));
      return () => {};
    }
    let open = true;
    let cancel: (() => void) | undefined;
    const end = () => {
      if (!open) return false;
      open = false;
      cancel?.();
      return true;
    };
    const sink: StreamSink<unknown> = {
      next: (value) => open && listener.next(value ?? null),
      error: (error) => end() && listener.error(ipcErrorOf(error)),
      complete: () => end() && listener.complete(),
    };
    try {
      cancel = handler(input, sink);
      if (!open) cancel();
    } catch (error) {
      sink.error(error);
    }
    return end;
  }
}

export interface StreamListener {
  next(value: unknown): void;
  error(error: IpcError): void;
  complete(): void;
}

function ipcErrorOf(error: unknown): IpcError {
  const message = thrownMessage(error);
  if (error instanceof IpcException) return { code: error.code, message };
  return { code: isNotSent(error) ? NOT_SENT : INTERNAL_ERROR, message };
}

// Don't reword: the renderer matches this message to retry at start-up.
function missingHandler(route: string): IpcError {
  return { code: INTERNAL_ERROR, message: `No handler registered for "${route}"` };
}
