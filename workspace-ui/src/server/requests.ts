import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';

type Query = Record<string, unknown>;

/** Returns the result of a GET request. */
export const get = (client: KxClient, path: string, query: Query, options?: RequestOptions) =>
  client.request({ method: 'GET', path, query, options });

/** Returns the result of a POST request with a JSON body. */
export const post = (client: KxClient, path: string, body: object, options?: RequestOptions) =>
  client.request({ method: 'POST', path, body, options });
