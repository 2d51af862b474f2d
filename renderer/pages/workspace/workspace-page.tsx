/*
 * Shows the workspace of a connection and keeps it mounted while its session has expired. The live
 * snapshot decides whether the page can be used, and the one from `useShownConnection` decides
 * what is mounted and under which scope key. A new scope key resets the URI, aborts the earlier
 * scope signal and mounts the body afresh. The console, the task views, finished imports and a
 * pending address all open resources through `openResource`, which also closes a task view that
 * covers the browser.
 */
import './workspace-page.css';
import '@ui-base/theme/visually-hidden.css';
import { pickText } from '@renderer/language/pick-text';
import type { WorkspacePageProps } from '@renderer/pages/page-props';
import { TopbarSlot } from '@renderer/shell/topbar-slot';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { SurfaceActiveScope } from '@ui-base/surface/surface-active';
import { LeavingContext } from '@workspace-ui/context/leaving-context';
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
import { DialogLayer } from './dialog-layer';
import { DisconnectedView } from './disconnected-view';
import { ImportActionHost } from './import/import-action-host';
import { useImportAction } from './import/use-import-action';
import { useOpenWhenCreated } from './import/use-open-when-created';
import { useConnectionActions } from './toolbar/use-connection-actions';
import { WorkspaceToolbar } from './toolbar/workspace-toolbar';
import { useScopeSignal } from './use-scope-signal';
import { useShownConnection } from './use-shown-connection';
import { useWorkspaceNavigation } from './use-workspace-navigation';
import type { WorkspaceConnectionHandle } from './workspace-connection';
import { scopeKeyOf } from './workspace-scope';

/** The first page: the server's files beside the console, or the reason why nothing is connected. */
export function WorkspacePage(props: WorkspacePageProps) {
  const { active, connecting, credentialsState, leaving, pendingOpenUri, preferences } = props;
  const { onConsumePendingOpenUri, onOpenSettings, onReloginEmail } = props;
  const { language } = preferences;
  // This is the live state, while `connected` below belongs to the shown snapshot. If profile p1
  // was connected and its session expires, this is false and `connected` stays true, so the page
  // is covered instead of unmounted.
  const isConnected = props.snapshot.connected;
  const snapshot = useShownConnection(props.snapshot);
  const { connected } = snapshot;
  const scopeKey = scopeKeyOf(snapshot);
  // A real disconnect swaps the scope key for a constant, which aborts the signal, and connecting
  // to the same scope again gives a fresh one. An expired session leaves `connected` true, so its
  // signal stays open.
  const scopeSignal = useScopeSignal(connected ? scopeKey : '');
  // The URI goes back to null during the render that brings a new scope key, so the new body never
  // receives an address of the earlier scope. The task view is kept.
  const { taskView, uri, setUri, openResource, showTaskView } = useWorkspaceNavigation(scopeKey, leaving);
  const connectionActions = useConnectionActions({
    language,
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
  // A count rather than a flag, since the scheduled tasks view must receive a different
  // `refreshSignal` for each new watch. A flag would change only the first time.
  const [createdWatchCount, setCreatedWatchCount] = useState(0);
  // Filled by `WorkspaceConnection` once its code has loaded and it has mounted. It is null before
  // that and while no connection is shown.
  const connectionRef = useRef<WorkspaceConnectionHandle>(null);
  const openImported = useOpenWhenCreated({
    connectionRef,
    scopeSignal,
    placeKey: `${scopeKey} ${taskView}`,
    uri,
    // `openResource` would close a task view and move the browser, so an import that finishes late
    // opens only if neither a task view nor an edit is in the way. `taskView` comes from the
    // render that made this function, while `isEditing` is read at the call.
    open: (imported) => taskView === 'none' && !leaving.isEditing && openResource(imported),
  });
  // The import menu and the scheduled tasks view share this one action. `ImportActionHost` shows
  // it from outside the element that a task view hides, so a dialog started in either place is
  // visible.
  const imports = useImportAction(scopeKey, openImported);

  // An address waits while the page is inactive, since the early return doesn't consume it. On an
  // active page it is consumed even without a connection, so it doesn't open unexpectedly after a
  // later sign-in.
  useEffect(() => {
    if (!active || !pendingOpenUri) return;
    // The body may not have loaded yet. `openResource` then finds no browser and stores the URI,
    // which the body receives when it mounts.
    if (isConnected) openResource(pendingOpenUri.uri);
    onConsumePendingOpenUri();
  }, [active, isConnected, pendingOpenUri, openResource, onConsumePendingOpenUri]);

  // Rendered as children of `WorkspaceConnection`, below its provider, so that the browser and the
  // console use the client of the shown connection.
  const views = (
    // With a session that has expired, the way to sign in again lies behind the dialogs.
    <DialogLayer hidden={!isConnected || !active}>
      {/* A task view covers the body, whose answers, commands and drafts go on. */}
      <div className="kx-workspace__view" hidden={taskView !== 'none'}>
        <SurfaceActiveScope active={taskView === 'none'}>
          <LeavingContext value={leaving.addWork}>
            <LazyComponent
              key={`body ${scopeKey}`}
              load={loadWorkspaceBody}
              fallback={<LoadingNote />}
              contentProps={{
                browserRef: leaving.browserRef,
                language,
                scopeSignal,
                snapshot,
                uri,
                watchedFolderCount: props.folderSyncState.activeCount,
                needsUserCount: props.folderSyncState.needsUserCount,
                onConnectAgent: openConnectAgent,
                onEditingStateChange: leaving.noteEditing,
                onImport: imports.start,
                onOpenScheduledTasks: openScheduledTasks,
                onOpenUri: openResource,
                onUriChange: setUri,
              }}
            />
          </LeavingContext>
        </SurfaceActiveScope>
      </div>
      {taskView === 'background-tasks' && (
        <LazyComponent
          key={`tasks ${scopeKey}`}
          load={loadTaskCenter}
          fallback={<LoadingNote />}
          contentProps={{
            snapshot,
            language,
            onOpenResource: openResource,
            // Uncovering the body also makes `useWorkspaceNavigation` refresh the file browser,
            // which may have gone out of date behind the view.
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
        targetKey={snapshot.targetKey}
        userId={snapshot.selection?.userId}
        onClose={imports.close}
        onImported={imports.showImported}
        onWatchCreated={() => setCreatedWatchCount((count) => count + 1)}
      />
    </DialogLayer>
  );

  // Used in one of two places: as a cover over the inert workspace of an expired session, or alone
  // when there is no workspace to keep.
  const disconnectedView = (
    <DisconnectedView
      credentialsState={credentialsState}
      language={language}
      onOpenActivity={props.onOpenActivity}
      onOpenSettings={onOpenSettings}
      onReloginEmail={onReloginEmail}
      onRetryConnection={props.onRetryConnection}
    />
  );

  // The shown connection comes before `connecting`, so signing in again after an expired session
  // doesn't replace the mounted workspace with the loading note. The toolbar gets the live
  // snapshot and stays outside the inert element, so it can still be used under the cover.
  return (
    <>
      <TopbarSlot active={active} dragRegion="workspace-topbar">
        <WorkspaceToolbar
          snapshot={props.snapshot}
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
      {/* The task views have headings of their own. */}
      {(taskView === 'none' || !isConnected) && (
        <h1 className="kx-visually-hidden">{pickText(language, '工作台', 'Workspace')}</h1>
      )}
      {connected ? (
        <div className="kx-workspace__frame">
          <div className="kx-workspace__view" inert={!isConnected}>
            <LazyComponent
              load={loadWorkspaceConnection}
              fallback={<LoadingNote />}
              contentProps={{
                connectionRef,
                snapshot,
                watchedFolders: props.folderSyncState.rules,
                children: views,
              }}
            />
          </div>
          {!isConnected && <div className="kx-workspace__cover">{disconnectedView}</div>}
        </div>
      ) : connecting ? (
        <LoadingNote text={pickText(language, '正在连接…', 'Connecting…')} />
      ) : (
        disconnectedView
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
            // False rather than undefined, so the dialog stays mounted and is only hidden.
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
