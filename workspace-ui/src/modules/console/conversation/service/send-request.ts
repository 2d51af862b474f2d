import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';

/** Makes a request with the service's client and options, and the caller's signal. */
export type SendRequest = <T>(
  request: (client: KxClient, options: RequestOptions) => Promise<T>,
) => Promise<T>;
