import { isPlainObject, recordOrEmpty } from '@ui-base/records/plain-object';

/** Highest first, as menus list them. */
export const AclLevels = ['manage', 'write', 'read'] as const;

export type AclLevel = (typeof AclLevels)[number];

const ACL_MODES = ['none', 'inherit', 'restricted'] as const;

export interface AclEntry {
  /** `user:<id>` or `group:<id>`. */
  principal: string;
  level: AclLevel;
}

/** The grants of one node, as the server reports them. */
export interface AclReport {
  uri: string;
  /** A restricted node doesn't inherit its parent's grants. */
  acl_mode: (typeof ACL_MODES)[number];
  direct_entries: AclEntry[];
  inherited_entries: AclEntry[];
  effective_entries: AclEntry[];
}

export const isAclLevel = (value: unknown): value is AclLevel => AclLevels.some((level) => level === value);

/** Whether `level` grants at least what `wanted` does. */
export const includesLevel = (level: AclLevel | undefined, wanted: AclLevel): boolean =>
  level !== undefined && AclLevels.indexOf(level) <= AclLevels.indexOf(wanted);

export const levelOf = (entries: readonly AclEntry[], principal: string): AclLevel | undefined =>
  entries.find((entry) => entry.principal === principal)?.level;

/** Only nodes below the shared resources have an access-control list. */
export function carriesAcl(uri: string): boolean {
  const prefix = 'halvet://resources/';
  const segments = uri.slice(prefix.length).split('/');
  return uri.startsWith(prefix) && !segments.some((segment) => ['', '.', '..'].includes(segment));
}

/** Keeps the highest level of each principal, sorted by principal. Throws on an invalid entry. */
export function normalizeAclEntries(entries: readonly unknown[]): AclEntry[] {
  const levels = new Map<string, AclLevel>();
  for (const entry of entries) {
    const { principal: given, level } = recordOrEmpty(entry);
    const principal = typeof given === 'string' ? given.trim() : '';
    if (!/^(?:user|group):[^\s:]+$/.test(principal) || principal === 'group:*' || !isAclLevel(level)) {
      throw new TypeError('Invalid ACL entry');
    }
    if (!includesLevel(levels.get(principal), level)) levels.set(principal, level);
  }
  return [...levels]
    .map(([principal, level]) => ({ principal, level }))
    .sort((a, b) => a.principal.localeCompare(b.principal));
}

export function parseAclReport(body: unknown, uri: string): AclReport {
  const mode = ACL_MODES.find((known) => known === recordOrEmpty(body).acl_mode);
  if (!isPlainObject(body) || body.uri !== uri || !mode) throw new TypeError('Invalid ACL report');
  const entries = (list: unknown) => {
    if (!Array.isArray(list)) throw new TypeError('Invalid ACL entries');
    return normalizeAclEntries(list);
  };
  return {
    uri,
    acl_mode: mode,
    direct_entries: entries(body.direct_entries),
    inherited_entries: entries(body.inherited_entries),
    effective_entries: entries(body.effective_entries),
  };
}
