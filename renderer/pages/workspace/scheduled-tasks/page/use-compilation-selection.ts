import { useEffect, useEffectEvent, useState } from 'react';

export interface SelectedCompilation {
  name: string;
  rowKey?: string;
  /** The run whose execution details are open. */
  taskId?: string;
}

/** With `onCompilationChange`, the host holds the selection instead of the page. */
export interface HostSelection {
  selectedCompilation?: SelectedCompilation;
  onCompilationChange?(selection: SelectedCompilation | undefined): void;
}

/** Returns the selected compile task and its setter. A selection never outlives the scope it was made in. */
export function useCompilationSelection(
  scopeKey: string,
  { selectedCompilation, onCompilationChange }: HostSelection,
) {
  const [own, setOwn] = useState<{ scopeKey: string; selection?: SelectedCompilation }>({ scopeKey });
  if (own.scopeKey !== scopeKey) setOwn({ scopeKey });

  const selectionKey = JSON.stringify(selectedCompilation ?? null);
  const [hostChange, setHostChange] = useState({ selectionKey, scopeKey });
  if (hostChange.selectionKey !== selectionKey) setHostChange({ selectionKey, scopeKey });

  const isStale = selectedCompilation !== undefined && hostChange.scopeKey !== scopeKey;
  const staleIn = isStale ? scopeKey : undefined;
  const clearHostSelection = useEffectEvent(() => onCompilationChange?.(undefined));
  useEffect(() => {
    if (staleIn !== undefined) clearHostSelection();
  }, [staleIn]);

  if (onCompilationChange) return [isStale ? undefined : selectedCompilation, onCompilationChange] as const;
  return [
    own.selection,
    (selection: SelectedCompilation | undefined) => setOwn({ scopeKey, selection }),
  ] as const;
}
