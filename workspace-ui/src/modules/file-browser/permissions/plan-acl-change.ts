import { mergeChanges, type RecordVersions } from '@ui-base/records/merge-changes';
import {
  type AclEntry,
  type AclLevel,
  type AclReport,
  includesLevel,
  levelOf,
  normalizeAclEntries,
} from '@workspace-ui/server/acl-report';

/** The content of a save: the node's new mode and its new direct entries. */
export interface AclChange {
  mode: 'inherit' | 'restricted';
  entries: AclEntry[];
}

type AclPlan = AclChange & { needsConfirmation: boolean };

/** The user's changes, and the grants that the dialog showed at that time. */
export interface AclEdit {
  shown: AclReport;
  /** The new list of effective grants. Absent when the user restores the inheritance. */
  wanted?: readonly AclEntry[];
}

/** Plans an edit of the grants as they are stored now. Returns nothing if somebody else has changed the same one. */
export function planAclEdit({ shown, wanted }: AclEdit, stored: AclReport): AclPlan | undefined {
  const list = wanted ? 'effective_entries' : 'direct_entries';
  const entries = mergeGrants({ loaded: shown[list], stored: stored[list], wanted: wanted ?? [] });
  if (!entries) return undefined;
  return wanted ? planAclChange(stored, entries) : { mode: 'inherit', entries, needsConfirmation: true };
}

/**
 * Decides how to save an edited list of effective grants. Inherited grants can only be added to, so
 * removing or lowering one stops the inheritance, which the user has to confirm.
 */
function planAclChange(report: AclReport, entries: AclEntry[]): AclPlan {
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

function mergeGrants({
  loaded,
  stored,
  wanted,
}: RecordVersions<readonly AclEntry[]>): AclEntry[] | undefined {
  const merged = mergeChanges({
    loaded: levelsByPrincipal(loaded),
    stored: levelsByPrincipal(stored),
    wanted: levelsByPrincipal(wanted),
  });
  if (!merged.ok) return undefined;
  return normalizeAclEntries(
    Object.entries(merged.record).map(([principal, level]) => ({ principal, level })),
  );
}

const levelsByPrincipal = (entries: readonly AclEntry[]): Record<string, AclLevel> =>
  Object.fromEntries(normalizeAclEntries(entries).map(({ principal, level }) => [principal, level]));

const isGrantedBy = (entries: readonly AclEntry[], { principal, level }: AclEntry) =>
  includesLevel(levelOf(entries, principal), level);
