/*
 * Holds what is ticked while the picker is open and derives from it what confirming returns. A
 * tick or a removal goes through `change`, which stores the full list, notifies the picker and
 * reports the effective list to the host. An effect drops sources that the tree reports missing
 * and records them in `removed`. Access rules apply in the sources mode only, where they can block
 * confirming.
 */
import { sameSourceSet } from '@workspace-ui/compile/same-configuration';
import type { CompilePickerNode } from '@workspace-ui/server/compile-records';
import { useEffect, useState } from 'react';
import { isMultiMode, pathsOf } from '../selection/compile-picker-node';
import {
  collapseNestedSources,
  dedupeSelection,
  effectiveSources,
  selectionKey,
  toggleSelection,
  toPickerValue,
} from '../selection/selection-rules';
import type { CanConfirm, CompilePickerProps } from './compile-picker-props';

export type PickerSelection = ReturnType<typeof usePickerSelection>;

/** The selection of one opening of the picker. Sources that no longer exist are dropped from it. */
export function usePickerSelection(props: CompilePickerProps, isLocked: boolean, onChanged: () => void) {
  const { mode, tree, query, preserveUnverifiedSources, onSelectionChange } = props;
  // Computed once, so a later change of `props.value` doesn't disturb the open picker, and
  // `unchanged` compares with the state at opening.
  const [initial] = useState(() => toPickerValue(mode, props.value));
  // Children of a chosen directory stay in this list, so that they come back when it is unticked.
  const [working, setWorking] = useState(initial);
  const [removed, setRemoved] = useState<CompilePickerNode[]>([]);

  const access = mode === 'sources' ? tree.sourceAccess : undefined;
  // With a directory a and its child a/b both ticked, `working` holds both, but the host is told
  // only of a.
  const effectiveOf = (items: CompilePickerNode[]) =>
    isMultiMode(mode) ? collapseNestedSources(items) : items;
  const isRestricted = ({ canonicalPath }: CompilePickerNode) => access?.isRestricted(canonicalPath) ?? false;
  // Without access rules nothing blocks. With them, a tree that is still loading blocks too, as
  // does a single restricted or unverified item.
  const canConfirm: CanConfirm = (items) =>
    !access ||
    !(tree.isLoading || items.some((item) => isRestricted(item) || access.isUnverified(item.canonicalPath)));

  function change(items: CompilePickerNode[]): void {
    setWorking(items);
    onChanged();
    onSelectionChange?.(effectiveOf(items));
  }

  function toggle(item: CompilePickerNode, isOn: boolean): void {
    // A source that is ticked again leaves the removed list, which must be empty for the selection
    // to count as unchanged.
    if (isOn) setRemoved(removed.filter((each) => selectionKey(each) !== selectionKey(item)));
    if (!isLocked) change(toggleSelection(mode, working, item, isOn));
  }

  // There is no dependency list, so this runs after each render. It settles by itself: once the
  // missing items have left `working`, the next run finds none and returns. While a search, load
  // or retry is going on, nothing is dropped.
  useEffect(() => {
    if (mode !== 'sources' || isLocked || query.trim() || tree.isLoading || tree.isRetrying) return;
    const preserved = preserveUnverifiedSources ? initial.map(selectionKey) : [];
    const missing = working.filter(
      (item) => !preserved.includes(selectionKey(item)) && tree.isMissingPath(item.canonicalPath),
    );
    if (missing.length === 0) return;
    setRemoved(dedupeSelection([...removed, ...missing]));
    change(working.filter((item) => !missing.includes(item)));
  });

  const value = toPickerValue(mode, effectiveOf(working));
  // Equal paths alone aren't enough. A dropped source, or an initial one that is now restricted,
  // makes the selection count as changed.
  const isUnchanged =
    removed.length === 0 &&
    !initial.some(isRestricted) &&
    sameSourceSet(pathsOf(effectiveSources(initial)), pathsOf(value));

  return {
    initial,
    working,
    /** The selection that confirming returns. */
    value,
    removed,
    restricted: working.filter(isRestricted),
    access,
    blocked: !canConfirm(working),
    canConfirm,
    unchanged: mode === 'sources' ? isUnchanged : undefined,
    toggle,
  };
}
