import type { DesktopGlobal, IpcError } from '@shared/ipc-protocol';
import type {
  RequestRoute,
  RouteInput,
  RouteResult,
  StreamFrame,
  StreamInput,
  StreamRoute,
} from '@shared/ipc-routes';

declare global {
  interface Window {
    desktop?: DesktopGlobal;
  }
}

/** The error for a failed IPC response. */
class IpcCallError extends Error {
  override readonly name = 'IpcCallError';
  readonly code: string;

  constructor({ code, message }: IpcError) {
    super(message);
    this.code = code;
  }
}

export interface StreamObserver<Frame> {
  next?(frame: Frame): void;
  error?(error: IpcCallError): void;
  complete?(): void;
}

export type StreamListener<Frame> = ((frame: Frame) => void) | StreamObserver<Frame>;

/** Wraps the bridge, returning plain values instead of envelopes. */
export const IpcTransport = {
  async request<R extends RequestRoute>(
    route: R,
    input?: RouteInput<R>,
    signal?: AbortSignal,
  ): Promise<RouteResult<R>> {
    const answer = await bridge().request(route, input, signal);
    if (!answer.ok) throw new IpcCallError(answer.error);
    return answer.value as RouteResult<R>;
  },

  /** Returns a function that closes the stream. The listener is never called after that. */
  stream<R extends StreamRoute>(
    route: R,
    input: StreamInput<R>,
    listener: StreamListener<StreamFrame<R>>,
  ): () => void {
    const observer: StreamObserver<StreamFrame<R>> =
      typeof listener === 'function' ? { next: listener } : listener;
    const { openStream, closeStream } = bridge();
    let open = true;
    const id = openStream(route, input, (frame) => {
      if (!open) return;
      if (frame.type === 'next') observer.next?.(frame.value as StreamFrame<R>);
      else if (frame.type === 'error') observer.error?.(new IpcCallError(frame.error));
      else observer.complete?.();
    });
    return () => {
      if (!open) return;
      open = false;
      closeStream(id);
    };
  },
};

function bridge() {
  if (!window.desktop)
    throw new IpcCallError({ code: 'BRIDGE_MISSING', message: 'The desktop bridge is not ready' });
  return window.desktop.ipc;
}
