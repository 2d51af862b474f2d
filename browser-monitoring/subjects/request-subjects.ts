import { allOf, COLLECT_PATTERN } from './page-subjects';
import type { Source, SubjectDefinition } from './subject';
import { wrapMethod } from './wrap-method';

/** A request object with the arguments that the page passed to it, which it has no getters for. */
export interface SentXhr {
  xhr: XMLHttpRequest;
  method: string;
  url: string;
  headers?: Record<string, string>;
  body?: unknown;
}

export type FetchCall = [input: RequestInfo | URL, init: RequestInit];

/** Announces each request that `target`, the class's prototype or one instance, sends, and then its end. */
export const xhrSource =
  (target: XMLHttpRequest): Source<SentXhr, void> =>
  (next, attach) => {
    const requests = new WeakMap<XMLHttpRequest, SentXhr>();
    const open = wrapMethod(
      target,
      'open',
      (original) =>
        function (this: XMLHttpRequest, method: string, url: string | URL, ...rest: unknown[]) {
          requests.set(this, { xhr: this, method, url: String(url) });
          Reflect.apply(original, this, [method, url, ...rest]);
        },
    );
    const setHeader = wrapMethod(
      target,
      'setRequestHeader',
      (original) =>
        function (this: XMLHttpRequest, name, value) {
          original.call(this, name, value);
          const request = requests.get(this);
          if (request) request.headers = { ...request.headers, [name]: value };
        },
    );
    const send = wrapMethod(
      target,
      'send',
      (original) =>
        function (this: XMLHttpRequest, body) {
          const request = requests.get(this);
          if (request && !COLLECT_PATTERN.test(request.url)) {
            request.body = body;
            whenDone(this, next(request));
          }
          original.call(this, body);
        },
    );
    attach(allOf([open, setHeader, send]));
  };

/** Returns a fetch that announces each call, and then its response or its failure. */
export const watchedFetch = (
  original: typeof fetch,
  announce: (call: FetchCall) => ((response: Response | undefined) => void) | undefined,
): typeof fetch =>
  function (this: unknown, input, init) {
    const call: FetchCall = [input, init ?? {}];
    const end = announce(call);
    const pending = original.apply(this, call);
    pending.then(end, () => end?.(undefined));
    return pending;
  };

export const XHR: SubjectDefinition<SentXhr, void> = [
  'xhr_0',
  (next, attach) => xhrSource(XMLHttpRequest.prototype)(next, attach),
];

export const FETCH: SubjectDefinition<FetchCall, Response | undefined> = [
  'fetch_0',
  (next, attach) => attach(wrapMethod(window, 'fetch', (original) => watchedFetch(original, next))),
];

/** Listens beside the page's own handler, which stays untouched. The capture phase comes before it. */
function whenDone(xhr: XMLHttpRequest, callback: () => void): void {
  const check = () => {
    if (xhr.readyState !== xhr.DONE) return;
    xhr.removeEventListener('readystatechange', check, true);
    callback();
  };
  xhr.addEventListener('readystatechange', check, true);
}
