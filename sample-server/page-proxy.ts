import type { ProxyOptions } from 'vite';
import type { SampleServerRecord } from './server-record';

/**
 * Vite's `proxy` option that serves the API under `/sample-server` of a page's origin, signed in as the main
 * user, and the speech service under `/sample-speech`.
 */
export function pageProxy({ services, apiKey }: SampleServerRecord): Record<string, ProxyOptions> {
  return {
    '/sample-server/': {
      target: services.api,
      changeOrigin: true,
      headers: { 'x-api-key': apiKey },
      rewrite: (path) => path.slice('/sample-server'.length),
    },
    '/sample-speech/': {
      target: services.speech,
      ws: true,
      rewrite: (path) => path.slice('/sample-speech'.length),
    },
  };
}
