import { toError } from '@shared/thrown-values';
import { useStableCallback } from '@ui-base/state/use-stable-callback';
import { useAnalytics } from '@workspace-ui/analytics/analytics-context';
import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { RequestNoticesContext } from '@workspace-ui/context/request-notices-context';
import { useClient } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { type EndNotice, useEndNotice } from '@workspace-ui/notices/use-end-notice';
import { useContext, useLayoutEffect, useMemo, useState } from 'react';
import { workflowAnalytics } from './workflow-analytics';

interface WorkflowRunOptions<T> {
  /** `isSeen` is false after the user has closed the action's dialog. */
  onSuccess?(result: T, isSeen: boolean): unknown;
  analyticsName?: string;
  endNotice?: EndNotice;
  /** Takes the error, which then doesn't appear in the state. */
  onError?(error: Error): void;
}

export interface WorkflowAction {
  run<T>(
    action: (client: KxClient, options: RequestOptions) => Promise<T>,
    options?: WorkflowRunOptions<T>,
  ): Promise<void>;
  /** Call when the user closes the dialog of a running action. Its end then shows as a notice. */
  leave(): void;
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

/**
 * Runs one server operation at a time for the target `key`. An operation that was started is carried out, even
 * if the key changes or the component unmounts.
 */
export function useWorkflowAction(key: unknown, requestOptions?: RequestOptions): WorkflowAction {
  const client = useClient();
  const options = useRequestOptions(requestOptions);
  const emitter = useAnalytics();
  const notices = useContext(RequestNoticesContext);
  const tellEnd = useEndNotice();
  const slot = useMemo(
    () => ({ key, client, options, isShown: true, isWatched: true, running: false }),
    [key, client, options],
  );
  useLayoutEffect(() => {
    slot.isShown = true;
    return () => {
      slot.isShown = false;
    };
  }, [slot]);
  const [stored, setState] = useState<ActionState>();
  const state = stored?.slot === slot ? stored : undefined;

  const reset = useStableCallback(() => {
    if (slot.running) return;
    if (state?.error) notices?.dismiss(state.error);
    setState(undefined);
  });

  const run: WorkflowAction['run'] = async (
    action,
    { onSuccess, analyticsName, onError, endNotice } = {},
  ) => {
    if (!client || slot.running || options.signal?.aborted) return;
    reset();
    slot.running = true;
    slot.isWatched = true;
    setState({ slot, status: 'pending' });
    const analytics = workflowAnalytics(emitter, analyticsName);
    const isSeen = () => slot.isShown && slot.isWatched;
    try {
      const work = action(client, options);
      const hasNothingToTell = () => isSeen() || options.signal?.aborted === true;
      const result = await (endNotice ? tellEnd(work, hasNothingToTell, endNotice) : work);
      if (options.signal?.aborted) return;
      analytics?.success();
      if (!slot.isShown) return;
      setState({ slot, status: 'succeeded' });
      // The server has done it, whatever goes wrong in the callback.
      (async () => onSuccess?.(result, isSeen()))().catch(() => {});
    } catch (failure) {
      if (options.signal?.aborted) return;
      const error = toError(failure);
      analytics?.fail(error);
      if (isSeen()) {
        setState({ slot, status: 'failed', error: onError ? undefined : error });
        onError?.(error);
        return;
      }
      setState((latest) => (latest?.slot === slot ? undefined : latest));
    } finally {
      slot.running = false;
    }
  };

  return {
    run,
    leave: () => {
      slot.isWatched = false;
    },
    reset,
    pending: state?.status === 'pending',
    succeeded: state?.status === 'succeeded',
    error: state?.error,
  };
}
