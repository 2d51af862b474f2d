import {
  canonicalHalvetUri,
  decodedResourceUri,
  expandHomeAlias,
  userRootUri,
} from '@ui-base/resource-uri/halvet-uri';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { pathPrefixes } from './path-prefixes';

export const currentUserOf = (scope: TaskManagementScope): string => scope.userId?.trim() || 'default';

export const currentUserRoot = (scope: TaskManagementScope): string => userRootUri(currentUserOf(scope));

/** Returns the path as the server lists it: with `userRoot` in place of "~" or of the percent-encoded user id. */
export function resolveHomeAlias(path: string, userRoot: string | undefined): string {
  const uri = expandHomeAlias(canonicalHalvetUri(path), userRoot);
  const root = pathPrefixes(uri)[1];
  return root && decodedResourceUri(root) === userRoot ? userRoot + uri.slice(root.length) : uri;
}
