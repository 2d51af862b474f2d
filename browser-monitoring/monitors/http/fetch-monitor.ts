/*
 * Turns `fetch` calls into `http` reports once the client is initialised. `follow` reads the call
 * before it goes out, may add a `traceparent`, and returns a callback that takes the response, or
 * undefined if there was none. `payloadOf` then builds the payload, which an extractor may still
 * change while the report waits for its timing entry.
 */
import { monitorOptions } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import { quietly } from '../../core/failures';
import { FETCH, type FetchCall, watchedFetch } from '../../subjects/request-subjects';
import { listen } from '../../subjects/subject-plugin';
import {
  applyExtractor,
  beginHttpReport,
  bodyText,
  createTracer,
  HTTP_DEFAULTS,
  type HttpMonitorOptions,
  type HttpPayload,
  matchesAny,
  publicHeaders,
} from './http-report';

/** The timing entry appears only when the page has read the body. */
const TIMING_WAIT_MS = 1000;

/** Reports the requests made with `fetch`. */
export function FetchMonitor(client: Client): void {
  client.on('init', () => {
    const options = monitorOptions(client.config()!, 'fetch', HTTP_DEFAULTS);
    if (!options) return;
    const traceparentFor = createTracer(options);

    const follow = (call: FetchCall) => {
      const [input, init] = call;
      const source = input instanceof Request ? input : undefined;
      const url = new URL(source?.url ?? String(input), location.href).href;
      // Addresses such as `data:` and `blob:` stop here, as do the ignored ones.
      if (!/^https?:/.test(url) || matchesAny(url, options.ignoreUrls)) return undefined;
      const traceparent = traceparentFor(url);
      if (traceparent) {
        // Headers in `init` replace those of a `Request` altogether, so the copy starts from
        // whichever set would have applied. Starting empty would lose the caller's headers.
        const headers = new Headers(init.headers ?? source?.headers);
        headers.set('traceparent', traceparent);
        init.headers = headers;
      }
      const request = {
        url,
        method: (init.method ?? source?.method ?? 'get').toLowerCase(),
        headers: publicHeaders([...(source?.headers ?? []), ...new Headers(init.headers)]),
        timestamp: Date.now(),
      };
      const report = beginHttpReport(client, options, url, TIMING_WAIT_MS);
      return (response: Response | undefined) =>
        report(payloadOf(request, bodyText(source?.body ?? init.body), response, options), response?.url);
    };

    client.destroyAgent.set('fetch', 'http', options.autoWrap ? [listen(client, FETCH, follow)] : []);
    client.provide('wrapFetch', (ownFetch) => watchedFetch(ownFetch, (call) => quietly(() => follow(call))));
  });
}

function payloadOf(
  request: HttpPayload['request'],
  body: string | undefined,
  response: Response | undefined,
  options: HttpMonitorOptions,
): HttpPayload {
  const now = Date.now();
  const payload: HttpPayload = {
    api: 'fetch',
    request,
    response: {
      status: response?.status ?? 0,
      is_custom_error: false,
      timestamp: now,
      headers: response && publicHeaders(response.headers),
    },
    duration: now - request.timestamp,
  };
  // Can run a second time after `payloadOf` has returned. The pending report holds the same
  // `request` object, so a body added before the wait ends is still sent.
  const collectBody = (hasFailed: boolean) => {
    if (hasFailed && options.collectBodyOnError) request.body = body;
  };
  collectBody(!response || response.status >= 400);
  if (options.extraExtractor && response?.headers.get('content-type')?.includes('application/json')) {
    // An extractor that finishes after the wait misses the report. A failed read, for example of a
    // body already used, leaves the payload as it is.
    readCopy(response).then(
      (content) => collectBody(applyExtractor(options, payload, content, body)),
      () => {},
    );
  }
  return payload;
}

async function readCopy(response: Response): Promise<unknown> {
  // Reading a clone leaves the page's own body unread.
  const text = await response.clone().text();
  return quietly(() => JSON.parse(text)) ?? text;
}
