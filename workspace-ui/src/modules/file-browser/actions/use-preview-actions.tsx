/*
 * Connects the policy, the menu items and the dialogs for one resource. Downloads and pack exports
 * start at once through `transfer`, while the other kinds store a request in `requested`, from
 * which the dialog is rendered. Deletion has a workflow action of its own, so its pending state
 * and error stay apart from those of a transfer. The caller has to render the returned `dialog`,
 * which also holds the error notice for transfers.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { uriDisplayName } from '@ui-base/resource-uri/display-uri';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { withLocalFeedback } from '@workspace-ui/client/scoped/failure-reporting';
import { directoryCacheKey } from '@workspace-ui/components/directory-tree/listing/directory-cache-key';
import { useWorkflowAction } from '@workspace-ui/components/workflow/use-workflow-action';
import { WorkflowErrorNotice } from '@workspace-ui/components/workflow/workflow-views';
import { useClient } from '@workspace-ui/context/use-client';
import { isNonTextFileName } from '@workspace-ui/server/file-types';
import { deleteResource } from '@workspace-ui/server/files';
import { type RefObject, useState } from 'react';
import type { CompileHostHooks } from '../compile-config/compile-host-hooks';
import type { DashboardDescriptor } from '../model/dashboard-descriptor';
import type { BrowserTexts } from '../texts/browser-labels';
import { DeleteConfirmDialog } from './delete-confirm-dialog';
import { FileBrowserWorkflowDialog, type WorkflowKind } from './file-browser-workflow-dialog';
import {
  type PreviewActionKind,
  type PreviewActionOptions,
  previewActionGroups,
} from './preview-action-groups';
import { previewActionPolicy } from './preview-action-policy';
import { savePack, saveResource } from './resource-transfers';

export interface PreviewActionsOptions {
  uri?: string | null;
  rootUri: string;
  isFile: boolean;
  enabled: boolean;
  dashboard?: DashboardDescriptor;
  canWrite: boolean;
  canManage: boolean;
  allowSystemEdit?: boolean;
  options?: PreviewActionOptions;
  compileHooks?: CompileHostHooks;
  locale?: UiLocale;
  text: BrowserTexts;
  requestOptions?: RequestOptions;
  /** Gets the focus back when a dialog closes. */
  triggerRef?: RefObject<HTMLElement | null>;
  onDeleted?(uri: string): void;
  onOpenUri?(uri: string): void;
  onUpdated?(): void;
}

interface OpenDialog {
  /** The dialog shows only while this scope and resource are open. */
  scope: string;
  kind: WorkflowKind | 'delete';
  /**
   * The open resource, except for `configure` on a wiki, where it is the dashboard's `targetUri`.
   */
  uri: string;
  /** As it was at the opening: a refresh behind the dialog must not change what it is about. */
  isFile: boolean;
  isWiki: boolean;
}

/** The action menu of the open resource: its items, what they run, and the dialogs that they open. */
export function usePreviewActions(input: PreviewActionsOptions) {
  const { rootUri, isFile, enabled, dashboard, canWrite, canManage, allowSystemEdit } = input;
  const { locale, text, requestOptions, triggerRef, onDeleted, onUpdated } = input;
  // Hooks must run on each render, so a missing URI becomes an empty string here, and
  // `isAvailable` then switches the actions off.
  const uri = input.uri ?? '';
  const client = useClient();
  const policy = previewActionPolicy({
    uri,
    isFile,
    rootUri,
    canWrite,
    allowSystemEdit,
    canManage,
    dashboard,
  });
  const isAvailable = client !== undefined && uri !== '' && enabled;
  const canDelete = isAvailable && policy.delete;

  const actionKey = `${rootUri}:${uri}`;
  // Built from the client, the request options and the root with the URI. It is stored with each
  // dialog request to tell later whether that request still fits.
  const scope = directoryCacheKey(client, requestOptions, actionKey);
  const transfer = useWorkflowAction(actionKey, requestOptions);
  const deletion = useWorkflowAction(actionKey, requestOptions);
  // Outlives the click, because the error notice needs the kind for its title after the transfer
  // has failed.
  const [transferKind, setTransferKind] = useState<'download' | 'exportPack'>('download');
  const [requested, setRequested] = useState<OpenDialog>();
  // Compared while rendering rather than cleared in an effect, so not even one render shows the
  // dialog of the previous resource. The request stays stored until it is closed or replaced.
  const shown = requested?.scope === scope ? requested : undefined;
  const closeDialog = () => setRequested(undefined);

  const start = (kind: PreviewActionKind) => {
    if (kind === 'download' || kind === 'exportPack') {
      // Both kinds share one action, so a click on the export does nothing while a download is
      // pending.
      if (transfer.pending) return;
      setTransferKind(kind);
      const save = kind === 'download' ? saveResource : savePack;
      const analyticsName = kind === 'download' ? 'file_preview_download' : 'file_browser_pack_export';
      void transfer.run((runner, options) => save(withLocalFeedback(runner), uri, options), {
        analyticsName,
        endNotice: { action: text[kind], failed: text.workflow.failureTitle(text[kind]) },
      });
      return;
    }
    // Drops the outcome of an earlier attempt, whose error would otherwise show in the newly
    // opened dialog.
    if (kind === 'delete') deletion.reset();
    const wiki = dashboard?.kind === 'wiki' ? dashboard : undefined;
    const subject = kind === 'configure' && wiki ? wiki.targetUri : uri;
    setRequested({ scope, kind, uri: subject, isFile, isWiki: wiki !== undefined });
  };

  const confirmDelete = () => {
    // Tested again at the confirmation, because the rights can change while the dialog is open.
    if (!canDelete) return;
    void deletion.run((runner, options) => deleteResource(withLocalFeedback(runner), uri, options), {
      analyticsName: 'file_browser_resource_delete',
      endNotice: {
        action: text.deleteConfirm,
        done: text.deleted(uriDisplayName(uri)),
        failed: text.deleteFailed,
      },
      // `uri` belongs to the render in which the user confirmed, so the parent hears about the
      // resource that was deleted even if a later render shows another.
      onSuccess: () => {
        closeDialog();
        onDeleted?.(uri);
      },
    });
  };

  // The workflow dialog takes its subject from the stored request but `canWrite` from the current
  // render, so a lost right reaches a dialog that is already open. Its key is the kind, so another
  // kind mounts a fresh dialog.
  const dialog = (
    <>
      <WorkflowErrorNotice error={transfer.error} title={text.workflow.failureTitle(text[transferKind])} />
      {shown?.kind === 'delete' && (
        <DeleteConfirmDialog
          uri={shown.uri}
          text={text}
          busy={deletion.pending}
          error={deletion.error}
          triggerRef={triggerRef}
          onConfirm={confirmDelete}
          onClose={() => {
            deletion.leave();
            closeDialog();
          }}
        />
      )}
      {shown && shown.kind !== 'delete' && (
        <FileBrowserWorkflowDialog
          key={shown.kind}
          kind={shown.kind}
          uri={shown.uri}
          text={text}
          triggerRef={triggerRef}
          canWrite={canWrite}
          locale={locale}
          requestOptions={requestOptions}
          versioned={shown.isWiki}
          directory={shown.isWiki && !shown.isFile}
          showContent={shown.isFile && !isNonTextFileName(shown.uri)}
          compileHooks={input.compileHooks}
          onClose={closeDialog}
          onUpdated={onUpdated}
          onOpenUri={input.onOpenUri}
        />
      )}
    </>
  );

  // `policy` is returned even when the actions are unavailable, so callers must not read it as a
  // sign that the menu is on. `deleteFile` only opens the confirmation.
  return {
    policy,
    actionItems: isAvailable ? previewActionGroups(policy, input.options, text, start) : [],
    context: { canDelete, deleteFile: () => canDelete && start('delete') },
    dialog,
  };
}
