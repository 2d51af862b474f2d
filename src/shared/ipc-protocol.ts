/** The messages that the bridge carries between the interface and the main process. */
export interface IpcError {
  code: string;
  message: string;
}

/** `value` is always present in an ok response; it is null for an operation without a result. */
export type IpcResponse<T = unknown> = { ok: true; value: T } | { ok: false; error: IpcError };

/** A stream ends after its first error or complete frame. */
export type IpcStreamFrame<T = unknown> =
  | { subscriptionId: string; type: 'next'; value: T }
  | { subscriptionId: string; type: 'error'; error: IpcError }
  | { subscriptionId: string; type: 'complete' };

export type IpcFrameListener = (frame: IpcStreamFrame) => void;

/** The operations that the page finds under `window.desktop.ipc`. */
export interface IpcBridge {
  /**
   * Rejects as soon as the signal aborts, and tells the handler, which may then stop its work. An input's
   * `bodyFile` is read only when the handler sends it on.
   */
  request(route: string, input?: unknown, signal?: AbortSignal): Promise<IpcResponse>;
  /** Returns the subscription id synchronously. The listener receives whole frames. */
  openStream(route: string, input: unknown, listener: IpcFrameListener): string;
  closeStream(subscriptionId: string): void;
  onEvent(route: string, listener: (payload: unknown) => void): () => void;
}

export interface DesktopGlobal {
  platform: string;
  ipc: IpcBridge;
}

export const RESERVED_CHANNEL_PREFIX = 'qelt-desktop-kit:ipc:';
export const REQUEST_CHANNEL = `${RESERVED_CHANNEL_PREFIX}request`;
export const CANCEL_CHANNEL = `${RESERVED_CHANNEL_PREFIX}cancel`;
export const FILE_CHANNEL = `${RESERVED_CHANNEL_PREFIX}file`;
export const STREAM_OPEN_CHANNEL = `${RESERVED_CHANNEL_PREFIX}stream:open`;
export const STREAM_CLOSE_CHANNEL = `${RESERVED_CHANNEL_PREFIX}stream:close`;
export const STREAM_FRAME_CHANNEL = `${RESERVED_CHANNEL_PREFIX}stream:frame`;

/** The code of an error that a handler raised without a code of its own. */
export const INTERNAL_ERROR = 'INTERNAL_ERROR';

/** The code of a request to a server that failed before any of it was sent. */
export const NOT_SENT = 'NOT_SENT';
