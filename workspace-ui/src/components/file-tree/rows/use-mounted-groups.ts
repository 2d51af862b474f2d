import { useEffect, useState } from 'react';
import type { RowGroup } from './group-rows';

export interface ShownGroup {
  group: RowGroup;
  isMounted: boolean;
  /** Its rows are gone from the tree, and about to go from the page. */
  isLeaving: boolean;
}

/** More than one page of a listing, whose rows should come in one frame. */
const GROUPS_AT_ONCE = 6;
const ADDED_PER_SLICE = 2;
const REMOVED_PER_SLICE = 8;
const SLICE_INTERVAL_MS = 16;

/**
 * Decides which groups have their rows in the page. A long folder that opens gets its first rows at once and the others
 * in slices, which leave the page time for input and frames. One that closes is hidden at once and removed in slices.
 */
export function useMountedGroups(groups: readonly RowGroup[]): ShownGroup[] {
  const [settled, setSettled] = useState<readonly RowGroup[]>([]);
  const settledKeys = keysOf(settled);
  const currentKeys = keysOf(groups);
  const added = groups.filter(({ key }) => !settledKeys.has(key));
  const removed = settled.filter(({ key }) => !currentKeys.has(key));
  const waiting = keysOf(added.slice(added.length > GROUPS_AT_ONCE ? ADDED_PER_SLICE : added.length));
  const leaving = keysOf(removed.slice(removed.length > GROUPS_AT_ONCE ? REMOVED_PER_SLICE : removed.length));

  const shown = withLeaving(groups, settled, leaving).map((group) => ({
    group,
    isMounted: !waiting.has(group.key),
    isLeaving: leaving.has(group.key),
  }));
  const isSettled = added.length === 0 && removed.length === 0;
  useEffect(() => {
    if (isSettled) return;
    const mounted = shown.filter(({ isMounted }) => isMounted).map(({ group }) => group);
    const timer = setTimeout(() => setSettled(mounted), SLICE_INTERVAL_MS);
    return () => clearTimeout(timer);
  });
  return shown;
}

const keysOf = (groups: readonly RowGroup[]): ReadonlySet<string> => new Set(groups.map(({ key }) => key));

/** Leaves the leaving groups where they were, since React would move the elements of any other order. */
function withLeaving(
  groups: readonly RowGroup[],
  settled: readonly RowGroup[],
  leaving: ReadonlySet<string>,
): readonly RowGroup[] {
  if (leaving.size === 0) return groups;
  const places = new Map(groups.map(({ key }, index) => [key, index]));
  const result: RowGroup[] = [];
  let next = 0;
  for (const group of settled) {
    if (leaving.has(group.key)) result.push(group);
    const end = (places.get(group.key) ?? -1) + 1;
    result.push(...groups.slice(next, end));
    next = Math.max(next, end);
  }
  return [...result, ...groups.slice(next)];
}
