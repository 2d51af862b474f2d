/*
 * Creates the activation store, connects it while the component is mounted and returns its state
 * with the two actions. A failure is shown by the caller only if the host has no request error
 * handler.
 */
import { useObservable } from '@ui-base/state/use-observable';
import { useRequestErrorHandler, useRequestSignal } from '@workspace-ui/context/provider-context';
import type { ChatActivation } from '@workspace-ui/modules/console/options/chat-options';
import { isErrorReported, markErrorReported } from '@workspace-ui/notices/requests/reported-errors';
import { useEffect, useMemo } from 'react';
import { ChatActivationStore, isActivationError } from './chat-activation';

export type Activation = ReturnType<typeof useActivationStore>;

/** Runs the activation for one scope, and hands its failures to the host's handler if there is one. */
export function useActivationStore(
  adapter: ChatActivation | undefined,
  scopeKey?: string,
  ownSignal?: AbortSignal,
) {
  const providerSignal = useRequestSignal();
  // The caller's own signal replaces the provider's; the two are not combined.
  const signal = ownSignal ?? providerSignal;
  // biome-ignore lint/correctness/useExhaustiveDependencies: each scope is checked anew
  const store = useMemo(() => new ChatActivationStore(adapter, signal), [adapter, signal, scopeKey]);
  // A new store makes React run the cleanup first, which aborts the old store's connection.
  useEffect(() => store.connect(), [store]);

  const state = useObservable(store);
  const onRequestError = useRequestErrorHandler();
  useEffect(() => {
    const { status, error } = state;
    // The mark on the error keeps it from being handed over twice, for example when the effect
    // runs again because the handler changed.
    if (!onRequestError || !isActivationError(status) || isErrorReported(error)) return;
    markErrorReported(error);
    onRequestError({ error, request: { method: 'POST', path: 'HalvetBotActivation' } });
  }, [state, onRequestError]);

  const showsError = !onRequestError && isActivationError(state.status);
  return { state, showsError, start: store.start, retry: store.retry };
}
