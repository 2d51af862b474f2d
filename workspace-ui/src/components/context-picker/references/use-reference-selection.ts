import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { type Ref, useImperativeHandle, useLayoutEffect, useMemo, useState } from 'react';
import type { ContextReference } from '../context-reference';

type ReplaceReference = (uri: string, name?: string, type?: ContextReference['type']) => void;

/** A selection that the caller keeps. */
export interface ControlledSelection {
  selected?: readonly ContextReference[];
  onChange?(items: ContextReference[]): void;
  /** Receives a function that replaces the whole selection by one item. */
  replaceRef?: Ref<ReplaceReference>;
}

const NOTHING: readonly ContextReference[] = [];

/** The chosen references. Without a controlled selection, each `scope` starts empty. */
export function useReferenceSelection(scope: unknown, controlled: ControlledSelection = {}) {
  const [local, setLocal] = useState({ scope, items: NOTHING });
  const selected = controlled.selected ?? (local.scope === scope ? local.items : NOTHING);
  const onChange = useStableCallback((items: ContextReference[]) =>
    controlled.onChange ? controlled.onChange(items) : setLocal({ scope, items }),
  );

  // A URI gets a new token each time it is added, which tells it from an earlier choice of the same URI.
  const { tokens } = useMemo(() => ({ scope, tokens: new Map<string, symbol>() }), [scope]);
  useLayoutEffect(() => {
    const uris = new Set(selected.map(({ uri }) => uri));
    for (const uri of tokens.keys()) if (!uris.has(uri)) tokens.delete(uri);
    for (const uri of uris) if (!tokens.has(uri)) tokens.set(uri, Symbol(uri));
  }, [selected, tokens]);

  const removeByToken = useStableCallback((removed: ReadonlySet<symbol | undefined>) => {
    const kept = selected.filter(({ uri }) => !removed.has(tokens.get(uri)));
    if (kept.length < selected.length) onChange(kept);
  });
  return {
    selected,
    onChange,
    clearReferences: useStableCallback(() => onChange([])),
    /** Returns a function that later removes these items, but none that the user has added again since. */
    prepareReferenceClear: useStableCallback((items: readonly ContextReference[]) => {
      const taken = new Set(items.map(({ uri }) => tokens.get(uri)));
      return () => removeByToken(taken);
    }),
  };
}

export function useReplaceReferenceHandle(
  replaceRef: ControlledSelection['replaceRef'],
  onChange: (items: ContextReference[]) => void,
  enabled: boolean,
): void {
  useImperativeHandle(
    enabled ? replaceRef : undefined,
    () => (uri, name, type) => onChange([{ uri, name, type }]),
    [onChange],
  );
}
