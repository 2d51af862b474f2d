import { useObservable } from '@ui-base/state/use-observable';
import { useLayoutEffect, useState } from 'react';
import { DiffSelection, type SelectionScope } from './diff-selection';

interface DiffSelectionInput extends Omit<SelectionScope, 'root'> {
  root: HTMLElement | null;
  /** Changes with the rows on screen. A selection doesn't outlast it. */
  contentVersion: string;
}

export function useDiffSelection({
  diff,
  entry,
  layout,
  root,
  emitSelection,
  contentVersion,
}: DiffSelectionInput) {
  const [selection] = useState(() => new DiffSelection());
  // biome-ignore lint/correctness/useExhaustiveDependencies: attaching again clears the selection
  useLayoutEffect(
    () => (root ? selection.attach({ diff, entry, layout, root, emitSelection }) : undefined),
    [selection, diff, entry, layout, root, emitSelection, contentVersion],
  );
  return { lineSelection: useObservable(selection.lines), clear: selection.clear };
}
