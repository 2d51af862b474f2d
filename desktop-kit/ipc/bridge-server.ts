/*
 * Connects a page to the router over a WebSocket, with plain HTTP requests for what is too large
 * for it or has to be streamed. Small messages travel on the socket in both directions. A large
 * answer or a body is kept under a ticket, which the page is told over the socket and redeems with
 * one GET. Files go the other way: the server sends a ticket, and the page posts the file under
 * it. Large requests are posted with the secret, and their answers also go through the socket, so
 * a page must be connected first.
 */
import { randomBytes, timingSafeEqual } from 'node:crypto';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { addAbortSignal } from 'node:stream';
import { buffer } from 'node:stream/consumers';
import { finished, pipeline } from 'node:stream/promises';
import { isLarge, type PackedMessage, packMessage, unpackMessage } from '@bridge/large-message';
import {
  BRIDGE_PATH,
  type MainMessage,
  OPEN_LINK_CHANNEL,
  PAGE_HOST,
  PAGE_ORIGIN,
  type PageMessage,
  type RequestMessage,
  SECRET_HEADER,
} from '@bridge/wire';
import {
  CANCEL_CHANNEL,
  FILE_CHANNEL,
  type IpcResponse,
  REQUEST_CHANNEL,
  STREAM_CLOSE_CHANNEL,
  STREAM_FRAME_CHANNEL,
  STREAM_OPEN_CHANNEL,
} from '@shared/ipc-protocol';
import { type WebSocket, WebSocketServer } from 'ws';
import type { PageServer } from '../page/page-server';
import { textFor } from '../services/interface-language';
import { StreamedFile } from '../system/streamed-file';
import { type IpcRouter, PAGE_GONE } from './router';

interface BridgeEvents {
  /** Called when a page has run the bridge script. */
  connected(): void;
  openLink(url: string): void;
}

/** A file that a page was asked for. */
interface ExpectedFile {
  /**
   * Hands over the request while its body is still unread. Both methods settle the same promise,
   * so the first call decides.
   */
  arrive(content: IncomingMessage): void;
  fail(error: Error): void;
}

/** Above any text that the page sends. Files travel as streams. */
const MAX_MESSAGE_BYTES = 320 * 1024 * 1024;

/** The main process's end of the bridge: only the page that was given the secret gets through. */
export class BridgeServer {
  /** Passed to the page in a script, never in a URL, a command line or a file. */
  readonly secret = newSecret();
  /** Large responses and file bodies that the page has yet to fetch, by ticket. */
  #waiting = new Map<string, { page: WebSocket; content: PackedMessage | ReadableStream }>();
  /** By ticket. */
  #expectedFiles = new Map<string, ExpectedFile>();
  /** The calls that each page waits for, by id. */
  #calls = new WeakMap<WebSocket, Map<number, AbortController>>();
  /**
   * A posted request doesn't say which socket it belongs to, so it counts as this page's and is
   * answered there.
   */
  #latestPage?: WebSocket;

  constructor(
    private readonly router: IpcRouter,
    private readonly events: BridgeEvents,
  ) {}

  attach({ http, serveBridge }: PageServer): void {
    // An upload takes as long as the server to which it is passed on.
    http.requestTimeout = 0;
    // With noServer, no handshake happens until the checks below have passed.
    const sockets = new WebSocketServer({ noServer: true, maxPayload: MAX_MESSAGE_BYTES });
    http.on('upgrade', (request, socket, head) => {
      // A rejected client may already have disconnected.
      socket.on('error', () => {});
      // A browser can't set headers of its own on a WebSocket, so the secret comes as the
      // subprotocol.
      const { origin, 'sec-websocket-protocol': secret } = request.headers;
      const known = request.url === BRIDGE_PATH && this.#isPage(request, origin) && this.#isSecret(secret);
      if (!known) return socket.end('HTTP/1.1 403 Forbidden\r\n\r\n');
      sockets.handleUpgrade(request, socket, head, (page) => this.#serve(page));
    });
    serveBridge((request, response) => {
      // A failure midway can no longer change the status, so the connection is cut and the page
      // doesn't take a partial body for a whole one.
      this.#exchange(request, response).catch(() => response.destroy());
    });
  }

  #serve(page: WebSocket): void {
    this.#latestPage = page;
    const calls = new Map<number, AbortController>();
    // Shares the map with posted requests, which reach #answer without passing through this
    // socket.
    this.#calls.set(page, calls);
    const streams = new Map<string, () => void>();
    const send = (message: MainMessage) => page.send(JSON.stringify(message));

    const openStream = (subscriptionId: string, route: string, input: unknown) => {
      const frame = (content: object) =>
        send({ channel: STREAM_FRAME_CHANNEL, frame: { subscriptionId, ...content } });
      // Forgets the stream before its last frame, so that closing the page doesn't close it a
      // second time.
      const end = (content: object) => {
        streams.delete(subscriptionId);
        frame(content);
      };
      // A stream may end while it is being opened.
      let close = () => {};
      // Entered before the router is called. If the handler ends the stream at once, end removes
      // this entry; entered afterwards, it would stay for a stream that is over.
      streams.set(subscriptionId, () => close());
      close = this.router.openStream(route, input, {
        next: (value) => frame({ type: 'next', value }),
        error: (error) => end({ type: 'error', error }),
        complete: () => end({ type: 'complete' }),
      });
    };

    page.on('message', (data) => {
      const message: PageMessage = JSON.parse(data.toString());
      // Not awaited, so a slow handler doesn't hold up later messages, and answers may leave in
      // another order than their requests came.
      if (message.channel === REQUEST_CHANNEL) this.#answer(page, message);
      else if (message.channel === CANCEL_CHANNEL) callOf(calls, message.id).abort();
      else if (message.channel === FILE_CHANNEL)
        this.#expectedFiles
          .get(message.ticket)
          ?.fail(new Error(textFor('文件无法读取', 'The file could not be read')));
      else if (message.channel === STREAM_OPEN_CHANNEL)
        openStream(message.subscriptionId, message.route, message.input);
      else if (message.channel === STREAM_CLOSE_CHANNEL) {
        streams.get(message.subscriptionId)?.();
        streams.delete(message.subscriptionId);
      } else if (message.channel === OPEN_LINK_CHANNEL) this.events.openLink(message.url);
    });
    page.on('error', () => {});
    page.on('close', () => {
      // The reason lets a handler tell a page that has gone from a call that was cancelled, which
      // is aborted without one.
      for (const call of calls.values()) call.abort(PAGE_GONE);
      for (const close of streams.values()) close();
      for (const [ticket, { page: owner, content }] of this.#waiting) {
        if (owner !== page) continue;
        this.#waiting.delete(ticket);
        // Only a stream has a source to stop. A packed message is simply dropped.
        if (content instanceof ReadableStream) content.cancel().catch(() => {});
      }
    });
    // Comes last, when the page's handlers are in place.
    this.events.connected();
  }

  async #answer(page: WebSocket, { id, route, input, bodyFile }: RequestMessage): Promise<void> {
    const calls = this.#calls.get(page);
    const { signal } = calls ? callOf(calls, id) : new AbortController();
    // Each call of the function starts a new #readFile, so a handler can read the file more than
    // once.
    const file =
      bodyFile && new StreamedFile(bodyFile.name, bodyFile, () => this.#readFile(page, id, signal));
    const given = file ? { ...(input as object), bodyFile: file } : input;
    // What a handler throws comes back as an answer with ok set to false, so the lines below run
    // for failures too.
    const answer = await this.router.request(route, given, signal);
    calls?.delete(id);
    // Nobody would fetch what is kept for a page that has gone.
    if (page.readyState !== page.OPEN) {
      bodyOf(answer)
        ?.cancel()
        .catch(() => {});
      return;
    }
    // Must follow the check above, because packing keeps the body under a ticket that only this
    // page would redeem.
    const message = this.#packAnswer(page, id, answer);
    // A small message is a single piece. A large one is kept, and the page gets its ticket; if the
    // answer also has a body, that has a second ticket inside the message.
    if (!isLarge(message)) return page.send(message[0]);
    page.send(
      JSON.stringify({
        channel: REQUEST_CHANNEL,
        id,
        ticket: this.#keep(page, message),
      } satisfies MainMessage),
    );
  }

  /** Asks the page for the file of a call. */
  async *#readFile(page: WebSocket, id: number, signal: AbortSignal): AsyncGenerator<Uint8Array> {
    // A signal that has already aborted fires no event, so without this the promise below could
    // wait forever.
    signal.throwIfAborted();
    const ticket = newSecret();
    try {
      const content = await new Promise<IncomingMessage>((arrive, fail) => {
        signal.addEventListener('abort', () => fail(signal.reason));
        // Registered before the page is told, so the upload can't arrive under an unknown ticket.
        this.#expectedFiles.set(ticket, { arrive, fail });
        page.send(JSON.stringify({ channel: FILE_CHANNEL, id, ticket } satisfies MainMessage));
      });
      // Once the upload has arrived, the listener above has no effect. This destroys the request
      // if the call is aborted halfway.
      yield* addAbortSignal(signal, content);
    } finally {
      this.#expectedFiles.delete(ticket);
    }
  }

  #keep(page: WebSocket, content: PackedMessage | ReadableStream): string {
    const ticket = newSecret();
    this.#waiting.set(ticket, { page, content });
    return ticket;
  }

  #packAnswer(page: WebSocket, id: number, answer: IpcResponse): PackedMessage {
    const body = bodyOf(answer);
    const bodyTicket = body && this.#keep(page, body);
    return packMessage({ channel: REQUEST_CHANNEL, id, answer, bodyTicket } satisfies MainMessage);
  }

  /** Receives a large request or a file, or serves a large response or body. */
  async #exchange(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // A missing header becomes the text "undefined", which matches neither a ticket nor the
    // secret, as both have 64 characters.
    const secret = String(request.headers[SECRET_HEADER]);
    if (request.method === 'GET') {
      // The ticket alone admits a GET, since browsers send no Origin header with a GET to the same
      // origin.
      const content = this.#waiting.get(secret)?.content;
      // Removed before anything is sent, so a ticket works once. An unknown one leaves content
      // undefined, which reply turns into a 403.
      this.#waiting.delete(secret);
      if (!(content instanceof ReadableStream)) return reply(response, content);
      response.writeHead(200, { 'cache-control': 'no-store' });
      // Lets the page's fetch resolve before the first bytes of the body exist.
      response.flushHeaders();
      return pipeline(content, response);
    }
    const { origin, 'content-length': length } = request.headers;
    const file = this.#expectedFiles.get(secret);
    if (file && this.#isPage(request, origin)) {
      file.arrive(request);
      // Waits until the handler has read the upload to its end, so 204 means that the file was
      // consumed. If reading stops early, this rejects and the response is destroyed.
      await finished(request, { writable: false });
      return void response.writeHead(204).end();
    }
    if (!this.#isPage(request, origin) || !this.#isSecret(secret)) return reply(response, undefined);
    // Negated so that a missing length is refused as well: it becomes NaN, and every comparison
    // with NaN is false. A length of exactly 335,544,320 still passes.
    if (!(Number(length) <= MAX_MESSAGE_BYTES)) return void response.writeHead(413).end();
    const page = this.#latestPage;
    if (!page) return reply(response, undefined);
    const message = unpackMessage(await buffer(request)) as RequestMessage;
    // Confirms only the receipt. The answer follows over the socket, however long the handler
    // takes.
    response.writeHead(204).end();
    await this.#answer(page, message);
  }

  #isPage(request: IncomingMessage, origin: string | undefined): boolean {
    return request.headers.host === PAGE_HOST && origin === PAGE_ORIGIN;
  }

  #isSecret(given: string | undefined): boolean {
    const [own, other] = [Buffer.from(this.secret), Buffer.from(given ?? '')];
    // timingSafeEqual throws on buffers of different lengths, so the lengths are compared first.
    return own.length === other.length && timingSafeEqual(own, other);
  }
}

function bodyOf(answer: IpcResponse): ReadableStream | undefined {
  // A failed answer or a null value falls back to an empty object, because null can't be
  // destructured.
  const { bodyStream } = ((answer.ok && answer.value) || {}) as { bodyStream?: unknown };
  return bodyStream instanceof ReadableStream ? bodyStream : undefined;
}

/** A large request travels another way than the message that cancels it, and may arrive later. */
function callOf(calls: Map<number, AbortController>, id: number): AbortController {
  // Whichever comes first creates the entry. If the cancel message for id 5 overtakes its request,
  // the request finds a controller that has already aborted, and its handler starts with an
  // aborted signal.
  const call = calls.get(id) ?? new AbortController();
  calls.set(id, call);
  return call;
}

const newSecret = () => randomBytes(32).toString('hex');

function reply(response: ServerResponse, message: PackedMessage | undefined): void {
  if (!message) return void response.writeHead(403).end();
  const pieces = message.map((piece) => Buffer.from(piece as string));
  // Counted in bytes and not in characters, as content-length requires: "ä" counts as 2.
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  response.writeHead(200, { 'cache-control': 'no-store', 'content-length': length });
  for (const piece of pieces) response.write(piece);
  response.end();
}
