import { CANCEL_CHANNEL, FILE_CHANNEL, REQUEST_CHANNEL, STREAM_FRAME_CHANNEL } from '@shared/ipc-protocol';
import { BodyStreams } from './body-streams';
import { ConnectionLimit, MAX_OPEN_UPLOADS } from './connection-limit';
import type { Connection, ConnectionListener } from './ipc-bridge';
import { isLarge, type PackedMessage, packMessage, unpackMessage } from './large-message';
import { messageBlob } from './message-blob';
import {
  type AnswerMessage,
  BRIDGE_PATH,
  type MainMessage,
  OPEN_LINK_CHANNEL,
  type PageMessage,
  type RequestMessage,
  SECRET_HEADER,
} from './wire';

interface Call {
  resolve(answer: unknown): void;
  reject(error: Error): void;
  bodyFile?: Blob;
}

const RECONNECT_DELAY_MS = 200;

// Capture the originals: the page's monitoring wraps these globals, and must not report or slow the bridge.
const { WebSocket } = globalThis;
const fetch = globalThis.fetch.bind(globalThis);

/** Keeps a socket to the main process open for as long as the page lives. */
export class PageConnection implements Connection {
  #socket?: WebSocket;
  #listener?: ConnectionListener;
  #calls = new Map<number, Call>();
  /** Calls made, and links followed, while the socket is closed. */
  #unsent: (() => void)[] = [];
  #bodies = new BodyStreams();
  #uploads = new ConnectionLimit(MAX_OPEN_UPLOADS);
  #lastCall = 0;

  constructor(private readonly secret: string) {}

  listen(listener: ConnectionListener): void {
    this.#listener = listener;
    this.#connect();
  }

  send(message: PageMessage): void {
    this.#socket?.send(JSON.stringify(message));
  }

  openLink(url: string): void {
    const send = () => this.send({ channel: OPEN_LINK_CHANNEL, url });
    if (this.#socket) send();
    else this.#unsent.push(send);
  }

  call(route: string, input: unknown, signal?: AbortSignal): Promise<unknown> {
    signal?.throwIfAborted();
    const id = ++this.#lastCall;
    const { bodyFile } = (input ?? {}) as { bodyFile?: unknown };
    const file = bodyFile instanceof Blob ? bodyFile : undefined;
    const message: RequestMessage = {
      channel: REQUEST_CHANNEL,
      id,
      route,
      input,
      bodyFile: file && { name: file instanceof File ? file.name : '', type: file.type, size: file.size },
    };
    const pieces = packMessage(message);
    const cancel = () => {
      const call = this.#calls.get(id);
      this.#calls.delete(id);
      if (call) this.send({ channel: CANCEL_CHANNEL, id });
      call?.reject(signal?.reason);
    };
    signal?.addEventListener('abort', cancel);
    return new Promise((resolve, reject) => {
      this.#calls.set(id, { resolve, reject, bodyFile: file });
      const send = isLarge(pieces) ? () => this.#post(id, pieces) : () => this.#socket?.send(pieces[0]);
      if (this.#socket) send();
      else this.#unsent.push(() => this.#calls.has(id) && send());
    }).finally(() => signal?.removeEventListener('abort', cancel));
  }

  /**
   * The response comes over the socket, so a slow call doesn't occupy one of the browser's HTTP connections.
   */
  async #post(id: number, pieces: PackedMessage): Promise<void> {
    try {
      await this.#fetch(this.secret, { method: 'POST', body: await messageBlob(pieces) });
    } catch (error) {
      this.#calls.get(id)?.reject(error as Error);
      this.#calls.delete(id);
    }
  }

  /** Sends a call's file, each time that the main process needs it. */
  async #sendFile(id: number, ticket: string): Promise<void> {
    const sent = new AbortController();
    await this.#uploads.take(sent.signal);
    const call = this.#calls.get(id);
    try {
      if (!call?.bodyFile) throw new Error('The call has ended');
      // A file that has changed since it was chosen can't be read any more.
      await call.bodyFile
        .slice(0, 1)
        .arrayBuffer()
        .catch((error) => {
          call.reject(error);
          throw error;
        });
      await this.#fetch(ticket, { method: 'POST', body: call.bodyFile });
    } catch {
      // Ignored if the main process has cut the exchange itself, because the server answered early.
      this.send({ channel: FILE_CHANNEL, ticket });
    } finally {
      sent.abort();
    }
  }

  #connect(): void {
    const socket = new WebSocket(`ws://${location.host}${BRIDGE_PATH}`, this.secret);
    socket.onopen = () => {
      this.#socket = socket;
      for (const send of this.#unsent.splice(0)) send();
      this.#listener?.opened();
    };
    socket.onmessage = ({ data }) => this.#receive(JSON.parse(data));
    socket.onclose = () => {
      if (this.#socket) this.#lose();
      setTimeout(() => this.#connect(), RECONNECT_DELAY_MS);
    };
  }

  #lose(): void {
    this.#socket = undefined;
    const error = new Error('The connection to the main process was lost (ECONNRESET)');
    const calls = [...this.#calls.values()];
    this.#calls.clear();
    for (const { reject } of calls) reject(error);
    this.#listener?.lost(error);
  }

  #receive(message: MainMessage): void {
    if (message.channel === STREAM_FRAME_CHANNEL) this.#listener?.frame(message.frame);
    else if (message.channel === FILE_CHANNEL) void this.#sendFile(message.id, message.ticket);
    else if (message.channel !== REQUEST_CHANNEL) this.#listener?.event(message.route, message.payload);
    else {
      const call = this.#calls.get(message.id);
      this.#calls.delete(message.id);
      // The response of a cancelled call is fetched, too, which frees it in the main process.
      if ('ticket' in message)
        this.#fetchAnswer(message.ticket).then(call?.resolve, call?.reject ?? (() => {}));
      else {
        const answer = this.#withBody(message);
        call?.resolve(answer);
      }
    }
  }

  async #fetchAnswer(ticket: string): Promise<unknown> {
    const response = await this.#fetch(ticket);
    return this.#withBody(unpackMessage(new Uint8Array(await response.arrayBuffer())) as AnswerMessage);
  }

  #withBody({ answer, bodyTicket }: AnswerMessage): unknown {
    if (!bodyTicket) return answer;
    const { value } = answer as { value: object };
    const bodyStream = this.#bodies.create((signal) => this.#fetch(bodyTicket, { signal }));
    return { ok: true, value: { ...value, bodyStream } };
  }

  async #fetch(secret: string, init?: RequestInit): Promise<Response> {
    const response = await fetch(BRIDGE_PATH, { ...init, headers: { [SECRET_HEADER]: secret } });
    if (!response.ok) throw new Error(`The main process refused a message (${response.status})`);
    return response;
  }
}
