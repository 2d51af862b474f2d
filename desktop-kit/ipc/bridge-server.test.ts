/*
 * Drives the page's end of the bridge against a running BridgeServer, both in one process and
 * joined over loopback connections. Calls go from createIpcBridge through the stubbed WebSocket
 * and fetch to the server and on to the Workbench handlers. One server and one router serve all
 * the tests, and the module's arrays, mocks and piecesLeft outlive each test. The order of the
 * tests therefore matters: the exact log in the test of a cut connection and the count of
 * abandoned calls hold only while no earlier test opens those streams or aborts that handler.
 */
import { once } from 'node:events';
import { request } from 'node:http';
import { connect as connectTo } from 'node:net';
import { buffer, text } from 'node:stream/consumers';
import { createIpcBridge } from '@bridge/ipc-bridge';
import { BRIDGE_PATH, PAGE_HOST, PAGE_ORIGIN, SECRET_HEADER } from '@bridge/wire';
import { type IpcStreamFrame, REQUEST_CHANNEL } from '@shared/ipc-protocol';
import type { StreamSink } from '@shared/ipc-routes';
import { DEFAULT_PREFERENCES } from '@shared/preferences';
import type { ProductSettings } from '@shared/product-settings';
import { fake } from '@testing/fake';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { WebSocket } from 'ws';
import { type PageServer, startPageServer } from '../page/page-server';
import { BridgeServer } from './bridge-server';
import { Controller, IpcHandle, IpcStream } from './controller';
import { IpcRouter } from './router';

const opened: string[] = [];
/**
 * In the order of opening, so the last one belongs to the stream that was opened or reopened most
 * recently.
 */
const sinks: StreamSink<unknown>[] = [];

@Controller('workbench')
class Workbench {
  @IpcHandle('echo') echo(input: unknown) {
    return input;
  }
  @IpcHandle('file') file() {
    return { name: 'a.zip', bodyStream: new ReadableStream({ pull: sendPiece, cancel: stopped }) };
  }
  /**
   * Ignores the abort on purpose and still returns a body, so the server gets a stream when nobody
   * is left to fetch it.
   */
  @IpcHandle('file-too-late') async fileTooLate(_input: unknown, signal: AbortSignal) {
    await once(signal, 'abort');
    return this.file();
  }
  @IpcHandle('upload') async upload(input: unknown) {
    const { bodyFile } = input as { bodyFile: File };
    const read = () => text(bodyFile.stream());
    // Two readings, one after the other. Each asks the page for the file anew, under a ticket of
    // its own.
    return { name: bodyFile.name, size: bodyFile.size, contents: [await read(), await read()] };
  }
  @IpcHandle('never') never(_input: unknown, signal: AbortSignal) {
    signal.addEventListener('abort', abandoned);
    // Never settles, so only the caller's side can end the wait.
    return new Promise(() => {});
  }
  @IpcStream('watch') watch(_input: unknown, sink: StreamSink<unknown>) {
    return open('watch', sink);
  }
  @IpcStream('proxy-fetch-stream') proxy(_input: unknown, sink: StreamSink<unknown>) {
    return open('proxy', sink);
  }
}

/** The stream is endless unless a test sets a limit. */
let piecesLeft = Number.POSITIVE_INFINITY;
const stopped = vi.fn();
const abandoned = vi.fn();
function sendPiece(controller: ReadableStreamDefaultController): void {
  // With piecesLeft at 2, the first two pulls send three bytes each and the third closes the
  // stream.
  if (piecesLeft-- > 0) controller.enqueue(new Uint8Array([0x50, 0xff, 0]));
  else controller.close();
}

function open(name: string, sink: StreamSink<unknown>): () => void {
  opened.push(`${name} opened`);
  sinks.push(sink);
  return () => void opened.push(`${name} closed`);
}

const links: string[] = [];
/**
 * Includes the sockets of reconnects, so the last one is the connection now in use.
 */
const sockets: WebSocket[] = [];
let server: PageServer;
let bridge: BridgeServer;
/**
 * After a body has been fetched, this is the ticket that was spent on it.
 */
let lastSecret: string;

/** The headers that a browser would send. */
const asPage = { host: PAGE_HOST, origin: PAGE_ORIGIN };

beforeAll(async () => {
  const router = new IpcRouter();
  router.add(new Workbench());
  bridge = new BridgeServer(router, { connected() {}, openLink: (url) => links.push(url) });
  server = await startPageServer({
    read: async () => null,
    policy: '',
    settings: async () => ({ ...DEFAULT_PREFERENCES, product: fake<ProductSettings>({}) }),
  });
  bridge.attach(server);
  const address = `127.0.0.1:${server.port}`;
  // The real address, so that the page's code can reach the server. The host that the server
  // checks comes from asPage instead.
  vi.stubGlobal('location', { host: address });
  vi.stubGlobal(
    'WebSocket',
    class extends WebSocket {
      constructor(url: string, protocol: string) {
        super(url, protocol, { headers: asPage });
        sockets.push(this);
      }
    },
  );
  // The path is ignored, as exchange knows it. The page's headers are spread last and win over any
  // that the caller set.
  vi.stubGlobal('fetch', (_path: string, { headers, ...options }: SentRequest) => {
    lastSecret = headers[SECRET_HEADER]!;
    return exchange({ ...options, headers: { ...headers, ...asPage } });
  });
});

afterAll(() => {
  server.close();
  vi.unstubAllGlobals();
});

interface SentRequest {
  method: string;
  headers: Record<string, string>;
  body?: BodyInit;
}

/** Uses `node:http`, because fetch doesn't allow setting the Host header. */
async function exchange({ method, headers, body }: SentRequest): Promise<Response> {
  // Collects the whole body before the request is made, so a body that never ends never reaches
  // the server.
  const content = Buffer.from(await new Response(body).arrayBuffer());
  const sent = request({ port: server.port, path: BRIDGE_PATH, method, headers });
  sent.end(content);
  const [answer] = await once(sent, 'response');
  const bytes = await buffer(answer);
  // A Response with status 204 must have a null body. Even an empty buffer would make the
  // constructor throw.
  return new Response(bytes.length ? bytes : null, { status: answer.statusCode });
}

async function connect() {
  // Imported here and not at the top, so that the module is asked for after beforeAll has stubbed
  // the globals.
  const { PageConnection } = await import('@bridge/page-connection');
  return createIpcBridge(new PageConnection(bridge.secret));
}

test('small and large messages arrive in both directions', async () => {
  const ipc = await connect();
  // One character spans the boundary between two slices.
  const large = {
    text: `ä${'😀'.repeat(1_500_000)}`,
    list: Array.from({ length: 50_000 }, (_, index) => index),
  };
  // The calls overlap and differ in size by megabytes, so each answer has to find its own call
  // whatever order they arrive in.
  expect(await Promise.all([ipc.request('workbench.echo', large), ipc.request('workbench.echo', 7)])).toEqual(
    [
      { ok: true, value: large },
      { ok: true, value: 7 },
    ],
  );
});

test.each([
  ['a small', undefined],
  ['a large', 'x'.repeat(300_000)],
])('%s request can be answered with a stream of bytes, which is given once', async (_, input) => {
  const ipc = await connect();
  piecesLeft = 2;
  const answer = (await ipc.request('workbench.file', input)) as { value: { bodyStream: ReadableStream } };
  expect(answer).toMatchObject({ ok: true, value: { name: 'a.zip' } });
  const received = await new Response(answer.value.bodyStream).arrayBuffer();
  expect([...new Uint8Array(received)]).toEqual([0x50, 0xff, 0, 0x50, 0xff, 0]);
  // The ticket was removed when the body was fetched, so the same request now finds nothing.
  const headers = { ...asPage, [SECRET_HEADER]: lastSecret };
  expect((await exchange({ method: 'GET', headers })).status).toBe(403);
});

test('a file is read as often as its handler sends it on', async () => {
  const ipc = await connect();
  const bodyFile = new File(['low tide'], 'a.txt');
  expect(await ipc.request('workbench.upload', { bodyFile })).toEqual({
    ok: true,
    value: { name: 'a.txt', size: 8, contents: ['low tide', 'low tide'] },
  });
});

test('an aborted upload lets go of its file, and the next one is sent', async () => {
  const ipc = await connect();
  const abort = new AbortController();
  const endless = new File([], 'a.txt');
  // The first pull aborts the call and delivers nothing, which leaves the upload stuck halfway
  // through its file.
  endless.stream = () => new ReadableStream({ pull: () => abort.abort() });
  await expect(ipc.request('workbench.upload', { bodyFile: endless }, abort.signal)).rejects.toThrow('abort');
  const bodyFile = new File(['on'], 'b.txt');
  expect(await ipc.request('workbench.upload', { bodyFile })).toMatchObject({ ok: true });
});

test('a file that has changed since it was chosen fails its call with the reason', async () => {
  const ipc = await connect();
  const fail = () => Promise.reject(new DOMException('changed', 'NotReadableError'));
  const bodyFile = new File([], 'a.txt');
  // Both ways of reading the file fail, so the test doesn't depend on which one the page uses. The
  // server's answer would carry only a code and a message, so the error's name must come from the
  // page's side.
  bodyFile.stream = () => new ReadableStream({ pull: fail });
  bodyFile.slice = () => fake<Blob>({ arrayBuffer: fail });
  await expect(ipc.request('workbench.upload', { bodyFile })).rejects.toMatchObject({
    name: 'NotReadableError',
  });
});

test.each([
  ['after', 'file'],
  ['before', 'file-too-late'],
])('the bytes of a page that leaves %s their announcement are stopped', async (_, name) => {
  const ipc = await connect();
  // An answered call proves that the connection is up, so the latest socket is the one this test
  // has to cut.
  await ipc.request('workbench.echo', 1);
  piecesLeft = Number.POSITIVE_INFINITY;
  stopped.mockClear();
  const socket = sockets.at(-1)!;
  // Sent past the page's own code, which has no call with this id and so won't fetch the body.
  socket.send(JSON.stringify({ channel: REQUEST_CHANNEL, id: -1, route: `workbench.${name}` }));
  // Either the announcement has arrived, or a later message on the same socket has been answered,
  // which shows that the slow handler is already waiting.
  if (name === 'file') await once(socket, 'message');
  else await ipc.request('workbench.echo', 2);
  socket.terminate();
  // After the announcement, the server's close handler cancels the kept stream. Before it, the
  // abort lets the handler return, and the server cancels the body instead of announcing it.
  await vi.waitFor(() => expect(stopped).toHaveBeenCalledTimes(1));
  // The page connects again. The next test takes the latest socket for its own.
  await vi.waitFor(() => expect(sockets.at(-1)).not.toBe(socket));
});

test('an aborted call rejects at once and tells its handler', async () => {
  const ipc = await connect();
  const abort = new AbortController();
  const waiting = ipc.request('workbench.never', null, abort.signal);
  // Its answer shows that the earlier message has reached its handler. A listener added to a
  // signal that has already aborted would not be called.
  await ipc.request('workbench.echo', 1);
  abort.abort();
  await expect(waiting).rejects.toMatchObject({ name: 'AbortError' });
  await vi.waitFor(() => expect(abandoned).toHaveBeenCalledTimes(1));
});

test('a cut connection ends what can not go on, and reopens what watches', async () => {
  const ipc = await connect();
  const frames: IpcStreamFrame[] = [];
  const listener = (frame: IpcStreamFrame) => void frames.push(frame);
  const watch = ipc.openStream('workbench.watch', null, listener);
  const proxy = ipc.openStream('workbench.proxy-fetch-stream', null, listener);
  // Messages on one socket are handled in order, so both streams are open on the server once this
  // is answered.
  await ipc.request('workbench.echo', 1);
  const waiting = ipc.request('workbench.never');
  sockets.at(-1)!.terminate();
  await expect(waiting).rejects.toThrow('ECONNRESET');
  // Only the proxy's listener hears of the cut. The watching one gets no frame, because its stream
  // is opened again.
  expect(frames).toMatchObject([{ subscriptionId: proxy, type: 'error' }]);

  // This request is made while disconnected, and answered after the reconnect.
  expect(await ipc.request('workbench.echo', 2)).toEqual({ ok: true, value: 2 });
  // The server closes streams in the order in which they were opened. The proxy is missing from
  // the reopened ones.
  expect(opened).toEqual(['watch opened', 'proxy opened', 'watch closed', 'proxy closed', 'watch opened']);
  // The third sink, that of the reopened watch. Its frame must still carry the subscription id
  // from before the cut.
  sinks.at(-1)!.next('on again');
  await vi.waitFor(() =>
    expect(frames.at(-1)).toEqual({ subscriptionId: watch, type: 'next', value: 'on again' }),
  );
});

test.each([
  ['no secret', { [SECRET_HEADER]: '' }],
  ['a wrong secret', { [SECRET_HEADER]: 'f'.repeat(64) }],
  ['another origin', { origin: 'https://evil.example' }],
  ['another host', { host: 'evil.example' }],
  ['what the page has', {}],
])('with %s', async (given, changes) => {
  // The changes are spread last, so each case spoils one header of an otherwise valid set. The
  // wrong secret has the right length of 64, so it gets past the length check to the comparison
  // itself.
  const headers: Record<string, string> = { ...asPage, [SECRET_HEADER]: bridge.secret, ...changes };
  const expected = given === 'what the page has' ? 'let in' : 'refused';

  // The server reads the secret from the subprotocol. A case without a secret offers no
  // subprotocol at all.
  const socket = new WebSocket(
    `ws://127.0.0.1:${server.port}${BRIDGE_PATH}`,
    headers[SECRET_HEADER] || undefined,
    {
      headers,
    },
  );
  const connected = new Promise((resolve) => {
    socket.once('open', () => resolve('let in'));
    socket.once('error', () => resolve('refused'));
  });
  expect(await connected).toBe(expected);
  socket.terminate();

  const body = JSON.stringify({ id: 1, route: 'workbench.echo', input: 'mine' });
  const answer = await exchange({ method: 'POST', headers, body });
  // The server confirms a POST with 204 before it runs the handler, so this shows only whether the
  // request was let in.
  expect(answer.ok ? 'let in' : 'refused').toBe(expected);
});

test('a program that leaves while it is refused does no harm', async () => {
  const ask = 'GET /bridge HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n';
  const leave = async () => {
    const socket = connectTo(server.port, '127.0.0.1');
    // A reset instead of an orderly close, so the server may be writing its refusal to a
    // connection that is already gone. Twenty at once make that likelier.
    socket.write(ask, () => socket.resetAndDestroy());
    await once(socket, 'close');
  };
  await Promise.all(Array.from({ length: 20 }, leave));
  const ipc = await connect();
  expect(await ipc.request('workbench.echo', 'still there')).toMatchObject({ ok: true });
});
