import {
  type AclEntry,
  type AclReport,
  includesLevel,
  levelOf,
  normalizeAclEntries,
} from '@workspace-ui/server/acl-report';

/** What a save sends: the node's new mode and its new direct entries. */
export interface AclChange {
  mode: 'inherit' | 'restricted';
  entries: AclEntry[];
}

/**
 * Decides how to save an edited list of effective grants. Inherited grants can only be added to, so
 * removing or lowering one stops the inheritance, which the user has to confirm.
 */
export function planAclChange(
  report: AclReport,
  edited: readonly AclEntry[],
): AclChange & { needsConfirmation: boolean } {
  const entries = normalizeAclEntries(edited);
  if (report.acl_mode === 'restricted') return { mode: 'restricted', entries, needsConfirmation: false };
  const keepsEveryGrant = [...report.inherited_entries, ...report.effective_entries].every((grant) =>
    isGrantedBy(entries, grant),
  );
  if (!keepsEveryGrant) return { mode: 'restricted', entries, needsConfirmation: true };
  const direct = entries.filter((entry) => !isGrantedBy(report.inherited_entries, entry));
  return { mode: 'inherit', entries: direct, needsConfirmation: false };
}

/** The direct grants that restoring the inheritance would take away. */
export function nonRedundantDirectEntries({ direct_entries, inherited_entries }: AclReport): AclEntry[] {
  const isInheritedByAllUsers = ({ principal, level }: AclEntry) =>
    principal.startsWith('user:') && isGrantedBy(inherited_entries, { principal: 'user:*', level });
  return direct_entries.filter(
    (entry) => !isGrantedBy(inherited_entries, entry) && !isInheritedByAllUsers(entry),
  );
}

const isGrantedBy = (entries: readonly AclEntry[], { principal, level }: AclEntry) =>
  includesLevel(levelOf(entries, principal), level);
