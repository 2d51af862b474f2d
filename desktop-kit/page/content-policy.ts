import { PAGE_HOST } from '@bridge/wire';
import { HTML_BRIDGE_HASH } from '@shared/html-bridge-hash';
import type { ProductSettings } from '@shared/product-settings';

type Origins = Pick<ProductSettings, 'documentationOrigins' | 'monitoringOrigin'>;

/** Builds the page's Content Security Policy. All other requests go through the main process. */
export function contentPolicy(product: Origins, developmentUrl?: string): string {
  const asked = [...product.documentationOrigins, product.monitoringOrigin].filter(Boolean);
  const policy: Record<string, string[]> = {
    'default-src': ["'self'"],
    'script-src': ["'self'", "'wasm-unsafe-eval'"],
    'worker-src': ["'self'"],
    // The browser also applies this directive to the page's own blobs.
    'connect-src': ["'self'", `ws://${PAGE_HOST}`, 'blob:', 'data:', ...asked],
    'img-src': ["'self'", 'blob:', 'data:', 'http:', 'https:'],
    'media-src': ["'self'", 'blob:', 'data:'],
    'style-src': ["'self'", "'unsafe-inline'", 'data:', 'http:', 'https:'],
    'font-src': ["'self'", 'data:', 'http:', 'https:'],
    'frame-src': ['blob:'],
    'object-src': ["'none'"],
    // Inline frames inherit the policy. Theirs keeps relative addresses from the page's server.
    'base-uri': ['about:'],
    'form-action': ["'none'"],
    'frame-ancestors': ["'none'"],
  };
  if (developmentUrl) {
    // The development server injects inline scripts and sends updates over a socket.
    policy['script-src']!.push("'unsafe-inline'");
    policy['connect-src']!.push(developmentUrl.replace('http', 'ws'));
  } else {
    // Not in development, where a hash would switch 'unsafe-inline' off.
    policy['script-src']!.push(`'${HTML_BRIDGE_HASH}'`);
  }
  return Object.entries(policy)
    .map(([directive, sources]) => `${directive} ${sources.join(' ')}`)
    .join('; ');
}
