import { ApiPaths } from './api-paths';

/** They return a pack, or store a file for a request that follows. */
const HARMLESS_POSTS: readonly string[] = [
  ApiPaths.packExport,
  ApiPaths.packBackup,
  ApiPaths.resourceTempUpload,
];

/** Searches are reads, although they are sent by POST. `path` is the URL's, without its query. */
export const isReadRequest = (method: string, path: string): boolean =>
  /^(GET|HEAD)$/i.test(method) || path.startsWith('/api/v1/search/');

/** Whether a request can't change anything that the user keeps. */
export const isHarmlessRequest = (method: string, path: string): boolean =>
  isReadRequest(method, path) || HARMLESS_POSTS.includes(path);
