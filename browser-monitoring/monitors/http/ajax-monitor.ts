/*
 * Turns XMLHttpRequest calls into `http` reports once the client is initialised. `follow` takes a
 * request about to go out, opens its report and returns a callback, which builds the payload when
 * the request has ended. Requests reach `follow` through the shared `XHR` subject when `autoWrap`
 * is on, or through a class made by `wrapXhr`. Both ways share one set of options and one tracing
 * decision.
 */
import { monitorOptions } from '../../config/browser-config';
import type { Client } from '../../core/client-types';
import { type SentXhr, XHR, xhrSource } from '../../subjects/request-subjects';
import { NEVER_CLOSE, Subject } from '../../subjects/subject';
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

const TIMING_WAIT_MS = 100;

/** Reports the requests made with XMLHttpRequest. */
export function AjaxMonitor(client: Client): void {
  client.on('init', () => {
    const options = monitorOptions(client.config()!, 'ajax', HTTP_DEFAULTS);
    if (!options) return;
    const traceparentFor = createTracer(options);

    const follow = (sent: SentXhr) => {
      const url = new URL(sent.url, location.href).href;
      // The raw address is tested, because an empty one has already resolved to the page's own
      // address in `url`.
      if (!sent.url || matchesAny(url, options.ignoreUrls)) return undefined;
      const traceparent = traceparentFor(url);
      // The browser accepts `setRequestHeader` only between `open` and `send`, so `follow` has to
      // run in that gap.
      if (traceparent) sent.xhr.setRequestHeader('traceparent', traceparent);
      const startedAt = Date.now();
      const report = beginHttpReport(client, options, url, TIMING_WAIT_MS);
      return () => report(payloadOf(sent, url, startedAt, options), sent.xhr.responseURL);
    };

    client.destroyAgent.set('ajax', 'http', options.autoWrap ? [listen(client, XHR, follow)] : []);
    client.provide(
      'wrapXhr',
      (Request) =>
        class extends Request {
          constructor() {
            super();
            new Subject(xhrSource(this), () => {}, NEVER_CLOSE).subscribe(follow);
          }
        },
    );
  });
}

function payloadOf(
  { xhr, method, headers, body }: SentXhr,
  url: string,
  startedAt: number,
  options: HttpMonitorOptions,
): HttpPayload {
  const now = Date.now();
  // The header list ends in a line break, so the last piece has no value and `publicHeaders` drops
  // it.
  const responseHeaders = xhr
    .getAllResponseHeaders()
    .split('\r\n')
    .map((line) => line.split(': '));
  const payload: HttpPayload = {
    api: 'xhr',
    request: {
      url,
      method: method.toLowerCase(),
      headers: headers && publicHeaders(Object.entries(headers)),
      timestamp: startedAt,
    },
    response: {
      status: xhr.status,
      is_custom_error: false,
      timestamp: now,
      headers: publicHeaders(responseHeaders),
    },
    duration: now - startedAt,
  };
  // The extractor stands before `||` so that it also records its verdict when the status alone
  // means failure.
  const hasFailed = applyExtractor(options, payload, xhr.response, bodyText(body)) || xhr.status >= 400;
  if (hasFailed && options.collectBodyOnError) {
    payload.request.body = bodyText(body);
    payload.response.body = bodyText(xhr.response);
  }
  return payload;
}
