import type { Call } from '../http/call';
import type { Route } from '../http/route';
import type { UserFiles } from '../tree/user-files';

/** A call of someone who is known. */
export interface RestCall extends Call {
  user: string;
  files: UserFiles;
}
export type RestRoute = Route<RestCall>;
