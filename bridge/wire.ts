import type {
  CANCEL_CHANNEL,
  FILE_CHANNEL,
  REQUEST_CHANNEL,
  STREAM_CLOSE_CHANNEL,
  STREAM_FRAME_CHANNEL,
  STREAM_OPEN_CHANNEL,
} from '@shared/ipc-protocol';

/** The page's fixed host name, which the browser maps to the current port. */
export const PAGE_HOST = 'quorindale.localhost';
export const PAGE_ORIGIN = `http://${PAGE_HOST}`;
export const BRIDGE_PATH = '/bridge';
export const SECRET_HEADER = 'x-bridge-secret';
const EVENT_CHANNEL = 'qelt-desktop-kit:event';
export const OPEN_LINK_CHANNEL = 'qelt-desktop-kit:open-link';

/** `bodyFile` describes the input's file. Its bytes follow once the main process asks for them. */
export type RequestMessage = {
  channel: typeof REQUEST_CHANNEL;
  id: number;
  route: string;
  input?: unknown;
  bodyFile?: { name: string; type: string; size: number };
};

/** Messages from the page to the main process. */
export type PageMessage =
  | RequestMessage
  | { channel: typeof CANCEL_CHANNEL; id: number }
  /** The file that was asked for with this ticket can't be sent. */
  | { channel: typeof FILE_CHANNEL; ticket: string }
  | { channel: typeof STREAM_OPEN_CHANNEL; subscriptionId: string; route: string; input?: unknown }
  | { channel: typeof STREAM_CLOSE_CHANNEL; subscriptionId: string }
  | { channel: typeof OPEN_LINK_CHANNEL; url: string };

/** `bodyTicket` is used to fetch the bytes for the value's `bodyStream`. */
export type AnswerMessage = {
  channel: typeof REQUEST_CHANNEL;
  id: number;
  answer: unknown;
  bodyTicket?: string;
};

/** Messages from the main process to the page. A large response is fetched once, using its secret ticket. */
export type MainMessage =
  | AnswerMessage
  | { channel: typeof REQUEST_CHANNEL; id: number; ticket: string }
  /** Asks for the file of a call, as the body of an exchange with this ticket. */
  | { channel: typeof FILE_CHANNEL; id: number; ticket: string }
  | { channel: typeof STREAM_FRAME_CHANNEL; frame: unknown }
  | { channel: typeof EVENT_CHANNEL; route: string; payload: unknown };

/** Settings that the main process embeds in the bridge script. */
export interface BridgeSettings {
  secret: string;
  platform: string;
  minWidth: number;
  minHeight: number;
}
