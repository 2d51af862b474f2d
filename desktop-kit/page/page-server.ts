/*
 * Runs the HTTP server behind the application's window. A request passes the host check, then goes
 * either to the bridge's handler or through pageFile, which picks a built file, the page, the
 * splash or a stopped page. Three variables in startPageServer hold the state that requests share:
 * the bridge's handler, whether the splash was asked for, and whether the browser is silent. The
 * returned PageServer reads or changes them while the server runs.
 */
import { readFile } from 'node:fs/promises';
import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { extname, join, sep } from 'node:path';
import { BRIDGE_PATH, PAGE_HOST } from '@bridge/wire';
import type { StartSettings } from '@shared/start-settings';
import { pageDocument, splashDocument } from './page-document';
import { stoppedPage } from './stopped-page';

export const SPLASH_PATH = '/splash';
export const STOPPED_PATH = '/stopped';

type Handler = (request: IncomingMessage, response: ServerResponse) => void;

export interface PageServer {
  port: number;
  http: Server;
  /** Sets the handler for requests under the bridge's path. */
  serveBridge(handler: Handler): void;
  hasServedSplash(): boolean;
  /** Replaces the splash by the reason why it stays. */
  showSilentBrowser(): void;
  close(): void;
}

interface PageFile {
  type: string;
  body: Buffer;
}

/**
 * What differs between development and a built application: where files come from, the policy sent
 * with each file, and the start settings, which are read anew for each HTML page.
 */
export interface PageSource {
  /** Returns the file for a URL path, or null. */
  read(path: string): Promise<PageFile | null>;
  policy: string;
  settings(): Promise<StartSettings>;
}

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.map': 'application/json',
  '.mjs': 'text/javascript; charset=utf-8',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.woff': 'font/woff',
  '.woff2': 'font/woff2',
};

/** Serves the page on a free loopback port, to the application's window only. */
export async function startPageServer(source: PageSource): Promise<PageServer> {
  // Stands in until serveBridge sets the real handler, so an early bridge request gets 503 instead
  // of an exception.
  let serveBridge: Handler = (_request, response) => refuse(response, 503);
  let isBrowserSilent = false;
  let servedSplash = false;
  const http = createServer(async (request, response) => {
    // Blocks DNS rebinding: another site resolving to this port would send its own host name.
    if (request.headers.host !== PAGE_HOST) return refuse(response, 403);
    const url = request.url ?? '/';
    if (url === BRIDGE_PATH) return serveBridge(request, response);
    if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(response, 405);
    // Set when the splash is requested, before its file is read, and never reset.
    servedSplash ||= url === SPLASH_PATH;
    // A failed read ends as 404. That includes a path with broken percent-encoding, on which
    // decodeURIComponent throws.
    const file = await pageFile(source, url, isBrowserSilent).catch(() => null);
    if (!file) return refuse(response, 404);
    response.writeHead(200, {
      'content-type': file.type,
      'content-length': file.body.length,
      'content-security-policy': source.policy,
      'cross-origin-resource-policy': 'same-origin',
      'referrer-policy': 'no-referrer',
      'x-content-type-options': 'nosniff',
      // The name of a built file changes with its content.
      'cache-control': url.startsWith('/assets/') ? 'max-age=31536000, immutable' : 'no-store',
    });
    // A HEAD answer keeps the content-length of the full body but sends none of it.
    response.end(request.method === 'HEAD' ? undefined : file.body);
  });
  await new Promise<void>((resolve, reject) => {
    http.once('error', reject);
    // Port 0 lets the system pick a free port, which is known only after listening has begun. The
    // port is therefore read below, after this wait.
    http.listen(0, '127.0.0.1', resolve);
  });
  return {
    port: (http.address() as AddressInfo).port,
    http,
    serveBridge(handler) {
      serveBridge = handler;
    },
    hasServedSplash: () => servedSplash,
    showSilentBrowser() {
      isBrowserSilent = true;
    },
    close() {
      // close() alone only stops new connections. Those still open would keep the server alive, so
      // they are ended too.
      http.close();
      http.closeAllConnections();
    },
  };
}

/** Reads built files from a folder, rejecting paths outside it. */
export function filesOf(folder: string): PageSource['read'] {
  return async (path) => {
    const file = join(folder, decodeURIComponent(path));
    // join has already resolved any "..", so a prefix test is enough. The separator matters: with
    // the folder /app/page, the path /../page2/x gives /app/page2/x, which starts with /app/page
    // but not with /app/page/. The folder must be normalized and have no separator at its end.
    if (!file.startsWith(folder + sep)) return null;
    const body = await readFile(file).catch(() => null);
    return body && { type: TYPES[extname(file)] ?? 'application/octet-stream', body };
  };
}

async function pageFile(source: PageSource, url: string, isBrowserSilent: boolean): Promise<PageFile | null> {
  const path = url.replace(/\?.*/, '');
  if (path === STOPPED_PATH) return document(stoppedPage(await source.settings(), 'crashes'));
  // Only the splash gives way to the reason. The page itself is still served at "/", so a browser
  // that answers late can load it.
  if (path === SPLASH_PATH && isBrowserSilent) {
    return document(stoppedPage(await source.settings(), 'silent browser'));
  }
  // The URL goes on with its query, which the development server then receives.
  if (path !== '/' && path !== SPLASH_PATH) return source.read(url);
  const [html, settings] = await Promise.all([source.read('/index.html'), source.settings()]);
  if (!html) return null;
  const page = pageDocument(html.body.toString('utf8'), settings);
  // The splash is derived from the finished page, so it has the user's language and theme as well.
  return document(path === '/' ? page : splashDocument(page));
}

const document = (html: string): PageFile => ({ type: TYPES['.html']!, body: Buffer.from(html) });

function refuse(response: ServerResponse, status: number): void {
  response.writeHead(status).end();
}
