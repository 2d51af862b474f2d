/** Searches are reads, although they are sent by POST. `path` is the URL's, without its query. */
export const isReadRequest = (method: string, path: string): boolean =>
  /^(GET|HEAD)$/i.test(method) || path.startsWith('/api/v1/search/');
