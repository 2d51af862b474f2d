import { isAtOrBelow, isBelow, trimTrailingSlashes } from '@shared/slash-paths';
import { canonicalHalvetUri, USERS_URI } from '@ui-base/resource-uri/halvet-uri';
import { isSkillFileUri, SKILL_FILE_NAME, skillFileUri } from '@workspace-ui/compile/uri-rules';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { type CompilePickerMode, isDirectoryKind, isMultiMode, withPath } from './compile-picker-node';

type Items = readonly CompilePickerNode[];

const SELECTABLE_URI = /^halvet:\/\/[^?#\r\n]+$/i;
const TEAM_STANDARDS_ROOTS = [USERS_URI, 'halvet://resources'];

/** The form in which two entries are compared. */
export const selectionKey = (item: CompilePickerNode): string => canonicalHalvetUri(item.canonicalPath);

export const isTeamStandardsPath = (path: string): boolean =>
  TEAM_STANDARDS_ROOTS.some((root) => isAtOrBelow(canonicalHalvetUri(path), root));

export function isAcceptableSelection(mode: CompilePickerMode, item: CompilePickerNode): boolean {
  const path = item.canonicalPath.trim();
  if (!SELECTABLE_URI.test(path)) return false;
  if (mode === 'teamStandards') return isTeamStandardsPath(path);
  return isDirectoryKind(item) || (mode === 'skill' && isSkillFileUri(path.replace(/\/$/, '')));
}

export function dedupeSelection(items: Items): CompilePickerNode[] {
  const firstByKey = new Map<string, CompilePickerNode>();
  for (const item of items) {
    if (item.canonicalPath.trim() && !firstByKey.has(selectionKey(item)))
      firstByKey.set(selectionKey(item), item);
  }
  return [...firstByKey.values()];
}

export function normalizeSelection(mode: CompilePickerMode, items: Items): CompilePickerNode[] {
  const accepted = dedupeSelection(items).filter((item) => isAcceptableSelection(mode, item));
  if (mode === 'teamStandards') return accepted.map((item) => withPath(item, selectionKey(item)));
  return mode === 'sources' ? accepted : accepted.slice(0, 1);
}

/** Returns the outermost chosen directory that contains the path. */
export function coveringSource(path: string, items: Items): CompilePickerNode | undefined {
  const uri = canonicalHalvetUri(path);
  return items
    .filter((item) => isAcceptableSelection('sources', item) && isBelow(uri, selectionKey(item)))
    .sort((a, b) => selectionKey(a).length - selectionKey(b).length)[0];
}

export function collapseNestedSources(items: Items): CompilePickerNode[] {
  const distinct = dedupeSelection(items);
  return distinct.filter((item) => !coveringSource(item.canonicalPath, distinct));
}

export const effectiveSources = (items: Items): CompilePickerNode[] =>
  collapseNestedSources(normalizeSelection('sources', items));

export function toggleSelection(
  mode: CompilePickerMode,
  items: Items,
  item: CompilePickerNode,
  isOn: boolean,
): CompilePickerNode[] {
  if (!isAcceptableSelection(mode, item)) return normalizeSelection(mode, items);
  if (isOn) return normalizeSelection(mode, isMultiMode(mode) ? [...items, item] : [item]);
  const others = items.filter((other) => selectionKey(other) !== selectionKey(item));
  return normalizeSelection(mode, others);
}

/** The picker chooses a skill by its `SKILL.md`, while a stored skill may name the directory. */
export function toPickerValue(mode: CompilePickerMode, items: Items): CompilePickerNode[] {
  return normalizeSelection(mode, items).map((item) => {
    if (mode !== 'skill' || !isDirectoryKind(item)) return item;
    const path = trimTrailingSlashes(item.canonicalPath);
    return skillFileNode(
      item.kind === 'synthetic-directory' ? skillFileUri(path) : `${path}/${SKILL_FILE_NAME}`,
    );
  });
}

export function skillFileNode(uri: string): CompilePickerNode {
  return { canonicalPath: uri, path: uri, name: SKILL_FILE_NAME, kind: 'file' };
}
