import { type AclEntry, type AclReport, levelOf } from '@workspace-ui/server/acl-report';
import type { PrincipalType } from '../acl-options';
import type { AclTexts } from '../acl-texts';

const ALL_USERS = 'user:*';

export const isSystemPrincipal = (principal: string): boolean =>
  principal === 'user:system' || principal === 'user:System';

export const isOfType = (principal: string, type: PrincipalType): boolean => principal.startsWith(`${type}:`);

export const principalId = (principal: string): string => principal.slice(principal.indexOf(':') + 1);

export const principalName = (principal: string, text: AclTexts): string =>
  principal === ALL_USERS ? text.allUsers : principalId(principal);

export const userPrincipal = (userId: string | undefined): string | undefined =>
  userId?.trim() ? `user:${userId.trim()}` : undefined;

/** The system user first, then users, then groups. */
export function sortByKind(entries: readonly AclEntry[]): AclEntry[] {
  const rank = ({ principal }: AclEntry) =>
    isSystemPrincipal(principal) ? 0 : isOfType(principal, 'user') ? 1 : 2;
  return entries.toSorted((a, b) => rank(a) - rank(b));
}

/** Describes where an effective grant comes from. */
export function grantSource(
  { principal, level }: AclEntry,
  report: AclReport,
  text: AclTexts,
): string | undefined {
  if (isSystemPrincipal(principal)) return text.systemDefaultUser;
  if (levelOf(report.direct_entries, principal) === level) return text.direct;
  return levelOf(report.inherited_entries, principal) && text.inherited;
}

/** The principals of one type that match the keyword and have no grant yet. */
export function filterPrincipalCandidates(
  { type, keyword }: { type: PrincipalType; keyword: string },
  listed: readonly string[],
  existing: readonly string[],
  text: AclTexts,
): string[] {
  const needle = keyword.trim().toLocaleLowerCase();
  return [...new Set([ALL_USERS, ...listed])]
    .filter((principal) => isOfType(principal, type) && !existing.includes(principal))
    .filter((principal) => principalName(principal, text).toLocaleLowerCase().includes(needle));
}
