import { toError } from '@shared/thrown-values';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useAnalytics } from '@workspace-ui/analytics/analytics-context';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { withSignal } from '@workspace-ui/client/request-options';
import { RequestNoticesContext } from '@workspace-ui/context/request-notices-context';
import { useClient } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { useContext, useLayoutEffect, useMemo, useState } from 'react';
import { workflowAnalytics } from './workflow-analytics';

interface WorkflowRunOptions<T> {
  onSuccess?(result: T): unknown;
  analyticsName?: string;
  /** Takes the error, which then doesn't appear in the state. */
  onError?(error: Error): void;
}

export interface WorkflowAction {
  run<T>(
    action: (client: KxClient, options: RequestOptions) => Promise<T>,
    options?: WorkflowRunOptions<T>,
  ): Promise<void>;
  /** Clears the outcome and its notice, unless an action is running. */
  reset(): void;
  pending: boolean;
  succeeded: boolean;
  error?: Error;
}

interface ActionState {
  slot: object;
  status: 'pending' | 'succeeded' | 'failed';
  error?: Error;
}

/** Runs one server operation at a time for the target `key`. Another key or scope aborts it and starts idle. */
export function useWorkflowAction(key: unknown, requestOptions?: RequestOptions): WorkflowAction {
  const client = useClient();
  const options = useRequestOptions(requestOptions);
  const emitter = useAnalytics();
  const notices = useContext(RequestNoticesContext);
  const slot = useMemo(
    () => ({ key, client, options, controller: new AbortController(), running: false }),
    [key, client, options],
  );
  useLayoutEffect(() => {
    if (slot.controller.signal.aborted) slot.controller = new AbortController();
    return () => slot.controller.abort();
  }, [slot]);
  const [stored, setState] = useState<ActionState>();
  const state = stored?.slot === slot ? stored : undefined;

  const reset = useStableCallback(() => {
    if (slot.running) return;
    if (state?.error) notices?.dismiss(state.error);
    setState(undefined);
  });

  const run: WorkflowAction['run'] = async (action, { onSuccess, analyticsName, onError } = {}) => {
    const joined = withSignal(options, slot.controller.signal);
    if (!client || slot.running || joined.signal.aborted) return;
    reset();
    slot.running = true;
    setState({ slot, status: 'pending' });
    const analytics = workflowAnalytics(emitter, analyticsName);
    try {
      const result = await action(client, joined);
      if (joined.signal.aborted) return;
      analytics?.success();
      setState({ slot, status: 'succeeded' });
      // The server has done it, whatever goes wrong in the callback.
      (async () => onSuccess?.(result))().catch(() => {});
    } catch (failure) {
      if (joined.signal.aborted) return;
      const error = toError(failure);
      analytics?.fail(error);
      setState({ slot, status: 'failed', error: onError ? undefined : error });
      onError?.(error);
    } finally {
      slot.running = false;
    }
  };

  return {
    run,
    reset,
    pending: state?.status === 'pending',
    succeeded: state?.status === 'succeeded',
    error: state?.error,
  };
}
