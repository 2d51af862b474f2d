/*
 * Fetches a page file from the development server and keeps its content type. An answer outside
 * 2xx becomes null, which the page server turns into 404.
 */
import type { PageSource } from './page-server';

/** Reads the page's files from the development server. */
export function developmentFiles(origin: string): PageSource['read'] {
  return async (path) => {
    const response = await fetch(origin + path, { headers: { accept: '*/*' } });
    if (!response.ok) return null;
    const type = response.headers.get('content-type') ?? 'application/octet-stream';
    return { type, body: Buffer.from(await response.arrayBuffer()) };
  };
}
