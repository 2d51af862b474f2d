import './workspace-page.css';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { useCallback, useEffect, useRef, useState } from 'react';
import {
  loadConnectAgentDialog,
  loadScheduledTasks,
  loadTaskCenter,
  loadWorkspaceBody,
  loadWorkspaceConnection,
} from '../load-pages';
import { BackgroundBatches } from './background-batches';
import { DisconnectedView } from './disconnected-view';
import { ImportActionHost } from './import/import-action-host';
import { useImportAction } from './import/use-import-action';
import { useOpenWhenCreated } from './import/use-open-when-created';
import { useConnectionActions } from './toolbar/use-connection-actions';
import { WorkspaceToolbar } from './toolbar/workspace-toolbar';
import { useScopeSignal } from './use-scope-signal';
import { useWorkspaceNavigation } from './use-workspace-navigation';
import type { WorkspaceConnectionHandle } from './workspace-connection';
import { scopeKeyOf } from './workspace-scope';

/** The first page: the server's files beside the console, or the reason why nothing is connected. */
export function WorkspacePage(props: WorkspacePageProps) {
  const { active, connecting, credentialsState, pendingOpenUri, preferences, snapshot } = props;
  const { onConsumePendingOpenUri, onOpenSettings, onReloginEmail } = props;
  const { language } = preferences;
  const { connected } = snapshot;
  const scopeKey = scopeKeyOf(snapshot);
  const scopeSignal = useScopeSignal(connected ? scopeKey : '');
  const { browserRef, taskView, uri, setUri, confirmLeave, openResource, showTaskView } =
    useWorkspaceNavigation(scopeKey);
  const connectionActions = useConnectionActions({
    language,
    confirmLeave,
    onDisconnectConnection: props.onDisconnectConnection,
    onOpenSettings,
    onReloginEmail,
    onSelectScope: props.onSelectScope,
    onSwitchConnection: props.onSwitchConnection,
  });
  // Undefined until the dialog is first opened, so that its code isn't loaded before.
  const [isConnectAgentOpen, setConnectAgentOpen] = useState<boolean>();
  const openConnectAgent = useCallback(() => setConnectAgentOpen(true), []);
  const openScheduledTasks = useCallback(() => showTaskView('scheduled-tasks'), [showTaskView]);
  const [createdWatchCount, setCreatedWatchCount] = useState(0);
  const connectionRef = useRef<WorkspaceConnectionHandle>(null);
  const openImported = useOpenWhenCreated({
    connectionRef,
    scopeSignal,
    placeKey: `${scopeKey} ${taskView} ${uri}`,
    open: (imported) => taskView === 'none' && openResource(imported),
  });
  const imports = useImportAction(scopeKey, openImported);

  useEffect(() => {
    if (!active || !pendingOpenUri) return;
    if (connected) openResource(pendingOpenUri.uri);
    onConsumePendingOpenUri();
  }, [active, connected, pendingOpenUri, openResource, onConsumePendingOpenUri]);

  const views = (
    <>
      {taskView === 'none' && (
        <LazyComponent
          key={`body ${scopeKey}`}
          load={loadWorkspaceBody}
          fallback={<LoadingNote />}
          contentProps={{
            browserRef,
            language,
            scopeSignal,
            snapshot,
            uri,
            watchedFolderCount: props.folderSyncState.activeCount,
            onConnectAgent: openConnectAgent,
            onImport: imports.start,
            onOpenScheduledTasks: openScheduledTasks,
            onOpenUri: openResource,
            onUriChange: setUri,
          }}
        />
      )}
      {taskView === 'background-tasks' && (
        <LazyComponent
          key={`tasks ${scopeKey}`}
          load={loadTaskCenter}
          fallback={<LoadingNote />}
          contentProps={{
            snapshot,
            language,
            onOpenResource: openResource,
            onClose: () => showTaskView('none'),
          }}
        />
      )}
      {taskView === 'scheduled-tasks' && (
        <LazyComponent
          load={loadScheduledTasks}
          fallback={<LoadingNote />}
          contentProps={{
            snapshot,
            language,
            refreshSignal: createdWatchCount,
            onImportAction: imports.start,
            onOpenResource: openResource,
            onClose: () => showTaskView('none'),
          }}
        />
      )}
      <ImportActionHost
        action={imports.action}
        connectionMode={snapshot.mode}
        folderSyncState={props.folderSyncState}
        language={language}
        machinesState={props.machinesState}
        userId={snapshot.selection?.userId}
        onClose={imports.close}
        onImported={imports.showImported}
        onWatchCreated={() => setCreatedWatchCount((count) => count + 1)}
      />
    </>
  );

  return (
    <>
      <TopbarSlot active={active} dragRegion="workspace-topbar">
        <WorkspaceToolbar
          snapshot={snapshot}
          connecting={connecting}
          credentialsState={credentialsState}
          preferences={preferences}
          actions={connectionActions}
          taskManagementOpen={taskView === 'background-tasks'}
          onToggleTaskManagement={() =>
            showTaskView(taskView === 'background-tasks' ? 'none' : 'background-tasks')
          }
          onOpenSettings={onOpenSettings}
          onUpdatePreferences={props.onUpdatePreferences}
        />
      </TopbarSlot>
      {!connected && connecting && <LoadingNote text={pickText(language, '正在连接…', 'Connecting…')} />}
      {!connected && !connecting && (
        <DisconnectedView
          credentialsState={credentialsState}
          language={language}
          onOpenActivity={props.onOpenActivity}
          onOpenSettings={onOpenSettings}
          onReloginEmail={onReloginEmail}
        />
      )}
      {connected && (
        <LazyComponent
          load={loadWorkspaceConnection}
          fallback={<LoadingNote />}
          contentProps={{ connectionRef, snapshot, children: views }}
        />
      )}
      {isConnectAgentOpen !== undefined && (
        <LazyComponent
          load={loadConnectAgentDialog}
          contentProps={{
            visible: active && isConnectAgentOpen,
            agents: props.agents,
            connectionMode: snapshot.mode,
            connectionKey: `${credentialsState.activeProfileId} ${scopeKey}`,
            language,
            machinesState: props.machinesState,
            onClose: () => setConnectAgentOpen(false),
            onInstallAgent: props.onInstallAgent,
            onOpenRemoteSettings: props.onOpenRemoteSettings,
            onSwitchMachine: props.onSwitchMachine,
            onSyncAgent: props.onSyncAgent,
          }}
        />
      )}
      <BackgroundBatches
        backgroundMemoryBatch={props.backgroundMemoryBatch}
        backgroundSkillBatch={props.backgroundSkillBatch}
        preferences={preferences}
        onCancelMemoryBatch={props.onCancelMemoryBatch}
        onCancelSkillBatch={props.onCancelSkillBatch}
        onDismissMemoryBatch={props.onDismissMemoryBatch}
        onDismissSkillBatch={props.onDismissSkillBatch}
      />
    </>
  );
}
