import type { Workspace } from './workspace';

/** Returns a file's text as the server holds it, without going through the application. */
export const readServerFile = ({ api }: Workspace, uri: string): Promise<string> =>
  api.result('GET', `/api/v1/content/read?${new URLSearchParams({ uri })}`);
