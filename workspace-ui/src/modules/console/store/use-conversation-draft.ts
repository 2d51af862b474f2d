import { useObservable } from '@ui-base/state/use-observable';
import { ValueStore } from '@ui-base/state/value-store';
import { type SetStateAction, useCallback, useMemo } from 'react';

/** The conversation's unsent text. It starts empty for each owner, and an earlier owner's setter can't change it. */
export function useConversationDraft(identity: unknown, scopeKey?: string) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the pair is the draft's owner
  const draft = useMemo(() => new ValueStore(''), [identity, scopeKey]);
  const setConversationDraft = useCallback(
    (next: SetStateAction<string>) =>
      draft.set(typeof next === 'function' ? next(draft.getSnapshot()) : next),
    [draft],
  );
  return { conversationDraft: useObservable(draft), setConversationDraft };
}
