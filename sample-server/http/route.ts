/*
 * Defines routes and finds the one that answers a call. An area's prefix is cut off the path, the
 * rest is compared with each route segment by segment, and the first route that fits both path and
 * method handles a copy of the call with its parameters filled in. Failures are thrown as a
 * `Refusal`, not returned.
 */
import type { Answer } from './answer';
import type { Call } from './call';
import { decodePart } from './decode-part';
import { Refusal } from './refusal';

/** `C` is the handler's argument. An area may extend the plain call, for example with the user. */
export interface Route<C = Call> {
  method: string;
  /** A segment that begins with ":" matches any value. */
  path: string;
  handle(call: C): Answer | Promise<Answer>;
}

/** Routes under one prefix that share an error format. */
export interface Area {
  prefix: string;
  routes: Route[];
  refuse(refusal: Refusal): Answer;
}

type Define = <C = Call>(path: string, handle: Route<C>['handle']) => Route<C>;
const define =
  (method: string): Define =>
  (path, handle) => ({ method, path, handle });

export const get = define('GET');
export const post = define('POST');
export const put = define('PUT');
export const patch = define('PATCH');
export const del = define('DELETE');
export const options = define('OPTIONS');

export async function answerCall(area: Area, call: Call): Promise<Answer> {
  // A path equal to the prefix leaves an empty string, which counts as "/".
  const path = call.path.slice(area.prefix.length) || '/';
  // HEAD uses the GET routes, while the errors below still name the method that was sent.
  const method = call.method === 'HEAD' ? 'GET' : call.method;
  let pathKnown = false;
  for (const route of area.routes) {
    const params = matchPath(route.path, path);
    if (!params) continue;
    // The first match wins, so a literal path must be listed before a ":" pattern of the same
    // length and method.
    if (route.method === method) return route.handle({ ...call, params });
    pathKnown = true;
  }
  // The path fits some route but the method doesn't, hence 405 and not 404.
  if (pathKnown) throw new Refusal(405, 'METHOD_NOT_ALLOWED', `${call.method} is not offered here`);
  throw new Refusal(404, 'NOT_FOUND', `No such endpoint: ${call.method} ${path}`);
}

function matchPath(pattern: string, path: string): Record<string, string> | undefined {
  const expected = pattern.split('/');
  const given = path.split('/');
  if (expected.length !== given.length) return undefined;
  const params: Record<string, string> = {};
  for (const [index, segment] of expected.entries()) {
    const value = given[index] ?? '';
    // Decoding after the split keeps an encoded slash inside its segment: `/a/:id` matches
    // `/a/x%2Fy` with `id` set to `x/y`. An empty segment never fills a parameter.
    if (segment.startsWith(':') && value) params[segment.slice(1)] = decodePart(value);
    else if (segment !== value) return undefined;
  }
  return params;
}
