import { hashKey } from '@tanstack/react-query';
import { userRootUri } from '@ui-base/resource-uri/halvet-uri';
import type { CompilationSource } from '../../model/compile-data-source';
import type { TaskManagementScope } from '../../model/task-management-scope';
import { CompileQueryKeys } from '../../queries/query-keys';
import { currentUserOf } from '../selection/user-root';

type PolicyFileReader = (uri: string, signal: AbortSignal) => Promise<string>;

/** How the picker learns which directories a team task may use. Only a task's owner can read the policy. */
export type CompileSourceDirectoryPolicy =
  { kind: 'disabled' } | { kind: 'member'; scopeKey: string; userId: string; read: PolicyFileReader };

export const policyFileUri = (userId: string): string => `${userRootUri(userId)}/GLOBAL_POLICY.md`;

export function sourceDirectoryPolicyFor(
  scope: TaskManagementScope,
  ownerUserId: string | undefined,
  read: PolicyFileReader,
): CompileSourceDirectoryPolicy {
  const userId = currentUserOf(scope);
  const owner = ownerUserId?.trim();
  if (owner && owner !== userId) return { kind: 'disabled' };
  return { kind: 'member', scopeKey: hashKey(CompileQueryKeys.scope(scope)), userId, read };
}

export function readGlobalPolicyFile(source: CompilationSource): PolicyFileReader {
  return async (uri, signal) => {
    const info = await source.fileInfo?.(uri, signal);
    if (!info?.isRead || typeof info.content !== 'string') throw new Error('Unable to read GLOBAL_POLICY.md');
    return info.content;
  };
}
