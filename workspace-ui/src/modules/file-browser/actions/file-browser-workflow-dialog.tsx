import './workflow-dialog.css';
import type { UiLocale } from '@ui-base/language/ui-language';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { useExposureEvent } from '@workspace-ui/analytics/use-exposure-event';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { Dialog } from '@workspace-ui/components/dialog/dialog';
import { WorkflowLoading } from '@workspace-ui/components/workflow/workflow-views';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { type RefObject, useState } from 'react';
import type { CompileHostHooks } from '../compile-config/compile-host-hooks';
import type { BrowserTexts } from '../texts/browser-labels';
import { PackImportForm } from './pack-import-form';

export type WorkflowKind = 'history' | 'configure' | 'importPack';

export interface FileBrowserWorkflowDialogProps {
  kind: WorkflowKind;
  uri: string;
  text: BrowserTexts;
  triggerRef?: RefObject<HTMLElement | null>;
  canWrite: boolean;
  locale?: UiLocale;
  requestOptions?: RequestOptions;
  onClose?(): void;
  onUpdated?(): void;
  onOpenUri?(uri: string): void;
  /** For the history. */
  versioned?: boolean;
  showContent?: boolean;
  directory?: boolean;
  /** For the compile configuration. */
  compileHooks?: CompileHostHooks;
  /** For the import: hands the chosen pack to the caller in place of importing it. */
  onSelectPackFile?(file: File): void;
  packConfirmationPending?: boolean;
}

const EXPOSURE_EVENTS: Record<WorkflowKind, string> = {
  history: 'file_browser_history_dialog_show',
  configure: 'file_browser_compile_config_dialog_show',
  importPack: 'file_browser_pack_import_dialog_show',
};

const loadHistory = () => import('../history/file-history-view');
const loadConfiguration = () => import('../compile-config/compile-config-view');

/** The dialog around the version history, the compile configuration and the pack import. */
export function FileBrowserWorkflowDialog(props: FileBrowserWorkflowDialogProps) {
  const { kind, uri, text, triggerRef, canWrite, locale, requestOptions, onClose, onUpdated } = props;
  const { versioned = false, showContent = false, directory = false } = props;
  const exposureRef = useExposureEvent(EXPOSURE_EVENTS[kind]);
  const [isEditing, setEditing] = useState(false);
  const [isSaving, setSaving] = useState(false);
  const isLocked = isEditing || isSaving;

  const isHistory = kind === 'history';
  const title = { history: text.history, configure: text.workflow.configure, importPack: text.importPack }[
    kind
  ];
  const body = {
    uri,
    canWrite,
    requestOptions,
    onUpdated,
    onOpenUri: props.onOpenUri,
    text: { ...text.workflow, loading: text.loading, retry: text.retry },
  };
  const loading = <WorkflowLoading label={text.loading} />;

  return (
    <Dialog
      open
      title={title}
      className={isHistory ? 'kx-file-browser-workflow kx-file-history' : 'kx-file-browser-workflow'}
      triggerRef={triggerRef}
      locale={locale}
      onClose={isLocked ? undefined : onClose}
    >
      <h2 ref={exposureRef} className={isHistory ? 'kx-file-history__heading' : undefined}>
        {title}
      </h2>
      {!isHistory && <p className="kx-file-browser-workflow__uri">{displayHalvetUri(uri)}</p>}
      {isHistory && (
        <LazyComponent
          load={loadHistory}
          contentProps={{ ...body, versioned, showContent, directory }}
          fallback={loading}
        />
      )}
      {kind === 'configure' && (
        <LazyComponent
          load={loadConfiguration}
          contentProps={{
            ...body,
            hooks: props.compileHooks,
            isEditingOrSaving: isLocked,
            onEditingChange: setEditing,
            onBusyChange: setSaving,
          }}
          fallback={loading}
        />
      )}
      {kind === 'importPack' && (
        <PackImportForm
          uri={uri}
          canWrite={canWrite}
          text={text.workflow}
          requestOptions={requestOptions}
          onUpdated={onUpdated}
          onClose={onClose}
          onSelectPackFile={props.onSelectPackFile}
          packConfirmationPending={props.packConfirmationPending}
        />
      )}
    </Dialog>
  );
}
