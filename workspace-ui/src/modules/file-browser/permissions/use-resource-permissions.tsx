import { useUiLocale } from '@ui-base/language/locale-context';
import type { UiLocale } from '@ui-base/language/ui-language';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { joinSignals } from '@workspace-ui/client/request-options';
import { directoryCacheKey } from '@workspace-ui/components/directory-tree/listing/directory-cache-key';
import { useClient } from '@workspace-ui/context/use-client';
import { useRequestOptions } from '@workspace-ui/context/use-request-options';
import { type LocaleCopyOverrides, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { type AclReport, carriesAcl, includesLevel } from '@workspace-ui/server/acl-report';
import { useCallback, useRef, useState } from 'react';
import type { AclOptions } from './acl-options';
import { AclLookupError, AclPermissionTag } from './acl-permission-tag';
import { loadResourcePermission } from './acl-requests';
import { type AclTexts, aclTexts } from './acl-texts';
import type { ResourcePermissions } from './resource-permissions';
import { type LoadPermission, usePermissionLevel } from './use-permission-level';

export interface ResourcePermissionOptions {
  uri?: string;
  acl?: boolean | AclOptions;
  readOnly?: boolean;
  locale?: UiLocale;
  labels?: LocaleCopyOverrides<AclTexts> | null;
  requestOptions?: RequestOptions;
  refreshGeneration: number;
  /** Refreshes the browser after the grants have changed. */
  refresh(): unknown;
}

const loadDialog = () => import('./dialog/file-browser-acl-dialog');

/** Learns what the user may do with the open node, and offers the permission dialog to its managers. */
export function useResourcePermissions(input: ResourcePermissionOptions): ResourcePermissions {
  const { uri = '', acl, readOnly = false, refreshGeneration, refresh } = input;
  const options = typeof acl === 'object' ? acl : {};
  const client = useClient('local');
  const requestOptions = useRequestOptions(input.requestOptions);
  const locale = useUiLocale(input.locale);
  const text = mergeLocaleCopy(aclTexts(), input.labels);
  const [showToast, toasts] = useMessageNotices();
  const tag = useRef<HTMLButtonElement>(null);

  const isOn = Boolean(acl);
  const { checkWrite, loadPermission } = useWriteCheck(
    isOn,
    readOnly,
    requestOptions,
    options.resolvePermission,
  );
  const isGoverned = isOn && client !== undefined && carriesAcl(uri);
  const key = directoryCacheKey(client, requestOptions, uri);
  const [dialogKey, setDialogKey] = useState<string>();
  if (dialogKey !== undefined && dialogKey !== key) setDialogKey(undefined);
  const isDialogRequested = dialogKey === key;
  const closeDialog = () => setDialogKey(undefined);
  const closeForLostRight = () => {
    closeDialog();
    showToast('warning', { content: text.permissionChanged });
  };

  const { lookup, recheck, invalidate } = usePermissionLevel({
    uri: isGoverned ? uri : undefined,
    key,
    refreshGeneration,
    load: loadPermission,
    onSettled({ level, failed }) {
      if (!isDialogRequested || level === 'manage') return;
      if (failed) closeDialog();
      else closeForLostRight();
    },
  });
  const level = lookup?.level;

  const openDialog = () => {
    setDialogKey(key);
    recheck();
  };
  const onPermissionDenied = () => {
    closeForLostRight();
    invalidate();
  };
  const onUpdated = (report: AclReport) => {
    showToast('success', { content: text.saved });
    recheck();
    refresh();
    try {
      options.onChange?.(report);
    } catch {
      // The grants are saved whatever the host makes of them.
    }
  };

  return {
    checkWrite,
    pending: isGoverned && !lookup,
    hasConfirmedWrite: includesLevel(level, 'write'),
    canEdit: !isGoverned || includesLevel(level, 'write'),
    canDelete: !isGoverned || level === 'manage',
    titleExtra: lookup?.failed ? (
      <AclLookupError text={text} onRetry={recheck} />
    ) : (
      level && <AclPermissionTag level={level} text={text} triggerRef={tag} onManage={openDialog} />
    ),
    drawer: isOn && (
      <>
        {toasts}
        {level === 'manage' && isDialogRequested && (
          <LazyComponent
            key={key}
            load={loadDialog}
            contentProps={{
              uri,
              text,
              locale,
              requestOptions,
              options,
              triggerRef: tag,
              onClose: closeDialog,
              onUpdated,
              onPermissionDenied,
            }}
          />
        )}
      </>
    ),
  };
}

function useWriteCheck(
  isOn: boolean,
  readOnly: boolean,
  requestOptions: RequestOptions,
  resolvePermission: NonNullable<AclOptions['resolvePermission']> = loadResourcePermission,
) {
  const client = useClient('local');
  const loadPermission = useCallback<LoadPermission>(
    async (uri, ownSignal) => {
      if (!client) return undefined;
      const signal = joinSignals(ownSignal, requestOptions.signal);
      signal.throwIfAborted();
      const level = await resolvePermission(uri, { client, requestOptions: { ...requestOptions, signal } });
      signal.throwIfAborted();
      return level;
    },
    [client, requestOptions, resolvePermission],
  );
  const checkWrite = useCallback(
    async (uri: string, signal: AbortSignal) => {
      if (readOnly) return false;
      const isGuarded = isOn && (uri === 'halvet://resources' || carriesAcl(uri));
      return !isGuarded || includesLevel(await loadPermission(uri, signal), 'write');
    },
    [isOn, readOnly, loadPermission],
  );
  return { checkWrite, loadPermission };
}
