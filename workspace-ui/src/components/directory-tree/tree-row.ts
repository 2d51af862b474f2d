import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import type { DirectoryEntry } from '@workspace-ui/server/directory-pages';

interface RowPosition {
  /** Unique within the list. */
  id: string;
  /** 0 for the children of the root. */
  depth: number;
}

export interface EntryRow extends RowPosition {
  kind: 'entry';
  /** Exactly as the server listed it. */
  uri: string;
  name: string;
  type: 'directory' | 'file';
  expanded?: boolean;
  /** Absent while unknown. False hides the toggle. */
  hasChildren?: boolean;
  disabled?: boolean;
  /** False for a directory that can be opened but not chosen. */
  selectable?: boolean;
  /** "read-only", "denied", "container" or another restriction. Absent for full access. */
  access?: string;
  busy?: boolean;
  tags?: readonly string[];
  description?: string;
  expiresAt?: string;
  levelLabel?: string;
  /** In search results: the row is a match itself, and not only the directory of one. */
  matched?: boolean;
}

export interface StateRow extends RowPosition {
  kind: 'loading' | 'empty' | 'error' | 'load-more';
  /** The URI of the directory whose listing the row belongs to. */
  parentId?: string;
  loading?: boolean;
  message?: string;
}

export type TreeRow = EntryRow | StateRow;

export interface EntryRowOptions {
  depth?: number;
  expanded?: boolean;
  /** Keeps the ids apart when a node appears twice. */
  idSuffix?: string;
  busy?: boolean;
}

export const isEntryRow = (row: TreeRow): row is EntryRow => row.kind === 'entry';

export const isSelectableRow = (row: EntryRow): boolean => !row.disabled && row.selectable !== false;

/** The rows of files, by their depth. */
const fileRows = new WeakMap<DirectoryEntry, EntryRow[]>();

/** Returns the same row for a file that hasn't changed, so that a long tree is compared quickly. */
export function directoryEntryRow(entry: DirectoryEntry, options: EntryRowOptions = {}): EntryRow {
  if (entry.isDir === true || options.idSuffix || options.busy) return buildEntryRow(entry, options);
  const { depth = 0 } = options;
  const known = fileRows.get(entry) ?? [];
  if (known.length === 0) fileRows.set(entry, known);
  known[depth] ??= buildEntryRow(entry, options);
  return known[depth];
}

function buildEntryRow(
  { uri, isDir, access, tags }: DirectoryEntry,
  { depth = 0, expanded = false, idSuffix, busy }: EntryRowOptions,
): EntryRow {
  const isDirectory = isDir === true;
  return {
    kind: 'entry',
    id: idSuffix ? `${uri}#${idSuffix}` : uri,
    depth,
    uri,
    name: uriDisplayName(uri),
    type: isDirectory ? 'directory' : 'file',
    expanded: isDirectory ? expanded : undefined,
    disabled: access === 'denied' || undefined,
    selectable: access === 'container' ? false : undefined,
    access: restrictionOf(access),
    busy: busy || undefined,
    tags: Array.isArray(tags) ? tags : undefined,
  };
}

function restrictionOf(access: string | undefined): string | undefined {
  if (access === 'write' || access === 'manage') return undefined;
  return access === 'read' ? 'read-only' : access;
}
