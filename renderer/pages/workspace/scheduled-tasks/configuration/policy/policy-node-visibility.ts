import { isBelow } from '@shared/slash-paths';
import { isHomeAliasUri, isUserScopeUri, USERS_URI } from '@ui-base/resource-uri/halvet-uri';
import { resolveHomeAlias } from '../selection/user-root';
import { type GlobalPolicy, isPrivatePath, isValidPolicyPath, type PolicyRule } from './global-policy';

/** A "navigation" directory can't be chosen, but leads to one that may be. */
export type PolicyVisibility = 'selectable' | 'navigation' | 'disabled' | 'hidden';

export const isInUserArea = (uri: string): boolean => isUserScopeUri(uri) || isHomeAliasUri(uri);

/** `isDisabled` is for another member's task, whose policy can't be read. */
export function policyNodeVisibility(
  path: string,
  userRoot: string | undefined,
  policy: GlobalPolicy | undefined,
  isDisabled: boolean,
): PolicyVisibility {
  const uri = resolveHomeAlias(path, userRoot);
  if (!isInUserArea(uri)) return 'selectable';
  if (isDisabled) return uri === USERS_URI ? 'disabled' : 'hidden';
  if (!policy || !userRoot) return 'hidden';
  if (uri === USERS_URI || uri === userRoot) return 'navigation';
  return isBelow(uri, userRoot) ? ownVisibility(uri.slice(userRoot.length + 1), policy) : 'hidden';
}

function ownVisibility(path: string, policy: GlobalPolicy): PolicyVisibility {
  if (!isValidPolicyPath(path) || isPrivatePath(path)) return 'hidden';
  const allows = policy.rules.filter((rule) => rule.effect === 'allow');
  const denies = policy.rules.filter((rule) => rule.effect === 'deny');
  const matchingAllows = allows.filter((rule) => matches(rule, path));
  const matchingDenies = denies.filter((rule) => matches(rule, path));
  if (matchingDenies.some((rule) => rule.recursive)) return 'hidden';

  const isOpenByDefault = policy.default === 'allow';
  if ((isOpenByDefault || matchingAllows.length > 0) && matchingDenies.length === 0) return 'selectable';

  const isBlocked = (allow: PolicyRule) =>
    denies.some((deny) => matches(deny, allow.path) && (deny.recursive || !allow.recursive));
  const leadsToAllowed =
    isOpenByDefault ||
    matchingAllows.some((rule) => rule.recursive) ||
    allows.some((rule) => isBelow(rule.path, path) && !isBlocked(rule));
  return leadsToAllowed ? 'navigation' : 'hidden';
}

const matches = (rule: PolicyRule, path: string) =>
  rule.path === path || (rule.recursive && isBelow(path, rule.path));
