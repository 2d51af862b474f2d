import type { KxClient, RequestOptions } from '@workspace-ui/client/kx-client';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { useRequestState } from '@workspace-ui/context/use-request-state';
import type { AclEntry, AclReport } from '@workspace-ui/server/acl-report';
import { readAcl, writeAcl } from '@workspace-ui/server/permissions';
import { useCallback, useEffect, useEffectEvent, useState } from 'react';
import { isForbidden } from '../acl-requests';
import { type AclChange, planAclChange } from '../plan-acl-change';

export interface AclControllerOptions {
  uri: string;
  requestOptions: RequestOptions;
  readOnly?: boolean;
  onUpdated(report: AclReport): void;
  /** The server refused to show the grants. */
  onPermissionDenied(): void;
}

/** Loads a node's grants and saves changes. A change of the inheritance waits as `confirmation` until it is confirmed. */
export function useAclDialogController({
  uri,
  requestOptions,
  readOnly,
  onUpdated,
  onPermissionDenied,
}: AclControllerOptions) {
  const load = useCallback(
    (client: KxClient, options: RequestOptions) => readAcl(client, uri, options),
    [uri],
  );
  const query = useRequestState(load, { requestOptions });
  const action = useWorkflowAction(uri, requestOptions);
  const [saved, setSaved] = useState<AclReport>();
  const [confirmation, setConfirmation] = useState<AclChange>();
  const report = saved ?? query.data;
  const canChange = report !== undefined && !readOnly && !action.pending;

  const isDenied = isForbidden(query.error);
  const reportDenied = useEffectEvent(onPermissionDenied);
  useEffect(() => {
    if (isDenied) reportDenied();
  }, [isDenied]);

  const save = (change: AclChange) =>
    void action.run((client, options) => writeAcl(client, uri, change, options), {
      analyticsName: 'file_browser_acl_change',
      onSuccess(answer) {
        setSaved(answer);
        setConfirmation(undefined);
        onUpdated(answer);
      },
    });

  return {
    report,
    confirmation,
    canChange,
    loading: query.loading || isDenied,
    saving: action.pending,
    loadError: isDenied ? undefined : query.error,
    saveError: action.error,
    retry: query.retry,
    /** Takes the whole new list of effective grants. */
    change(entries: readonly AclEntry[]) {
      const plan = canChange ? tryPlan(report, entries) : undefined;
      if (!plan) return;
      action.reset();
      if (plan.needsConfirmation) setConfirmation(plan);
      else save(plan);
    },
    restore: () => canChange && setConfirmation({ mode: 'inherit', entries: [] }),
    confirm: () => canChange && confirmation && save(confirmation),
    cancel() {
      if (action.pending) return;
      setConfirmation(undefined);
      action.reset();
    },
  };
}

/** A list with an invalid principal is refused, and nothing is sent. */
function tryPlan(report: AclReport, entries: readonly AclEntry[]) {
  try {
    return planAclChange(report, entries);
  } catch {
    return undefined;
  }
}
