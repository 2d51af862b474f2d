import type { ConnectionMode } from '@shared/connections';
import type { FolderSyncState } from '@shared/folder-sync';
import type { MachinesState } from '@shared/machines';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { type ImportModalAction, importDialogTitle, isRemoteForm } from './import-action';
import type { ImportRunDialogProps } from './import-dialog-props';
import { ImportFrame } from './import-frame';
import { remoteImportSourceKind } from './remote/remote-resource-kind';
import { useCloseWhileMounted } from './use-close-while-mounted';

export interface ImportModalProps extends ImportRunDialogProps {
  action: ImportModalAction;
  connectionMode: ConnectionMode;
  folderSyncState: FolderSyncState;
  machinesState: MachinesState;
  /** A remote import with scheduled sync was created. */
  onWatchCreated?(): void;
}

const loadLocal = async () => ({ default: (await import('./local/local-upload-dialog')).LocalUploadDialog });
const loadSkill = async () => ({ default: (await import('./skill/skill-import-dialog')).SkillImportDialog });
const loadWebLinks = async () => ({
  default: (await import('./web-links/web-link-import-dialog')).WebLinkImportDialog,
});
const loadRemote = async () => ({
  default: (await import('./remote/remote-resource-dialog')).RemoteResourceDialog,
});
const loadFolderWatch = async () => ({
  default: (await import('./folder-watch/folder-watch-dialog')).FolderWatchDialog,
});

/** The modal of one import action. The dialog inside is loaded on demand. */
export function ImportModal(props: ImportModalProps) {
  const { action, connectionMode, language, onClose } = props;
  const isRemote = isRemoteForm(action, connectionMode);
  return (
    <ImportFrame
      title={importDialogTitle(action, connectionMode, language)}
      width={isRemote ? 680 : 640}
      onClose={onClose}
    >
      <Dialog key={isRemote ? `${action}-${connectionMode}` : action} {...props} />
    </ImportFrame>
  );
}

function Dialog({
  action,
  connectionMode,
  folderSyncState,
  machinesState,
  language,
  userId,
  targetKey,
  onClose,
  onImported,
  onWatchCreated,
}: ImportModalProps) {
  const common = { language, userId, targetKey, onImported, onClose: useCloseWhileMounted(onClose) };
  const fallback = <LoadingNote />;
  if (isRemoteForm(action, connectionMode)) {
    const remote = {
      ...common,
      connectionMode,
      initialType: remoteImportSourceKind(action),
      watchRequired: action === 'new-watch',
      onWatchCreated,
    };
    return <LazyComponent load={loadRemote} fallback={fallback} contentProps={remote} />;
  }
  if (action === 'folder-watch') {
    const watch = { language, userId, folderSyncState, machinesState, onImported };
    return <LazyComponent load={loadFolderWatch} fallback={fallback} contentProps={watch} />;
  }
  const load = action === 'local' ? loadLocal : action === 'skill' ? loadSkill : loadWebLinks;
  return <LazyComponent load={load} fallback={fallback} contentProps={common} />;
}
