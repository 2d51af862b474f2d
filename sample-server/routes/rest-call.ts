import type { Call } from '../http/call';
import type { Route } from '../http/route';
import type { UserFiles } from '../tree/user-files';

/** A call from an authenticated user. */
export interface RestCall extends Call {
  user: string;
  files: UserFiles;
}
export type RestRoute = Route<RestCall>;
