import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { useObservable } from '@ui-base/state/use-observable';
import { LazyComponent } from '@workspace-ui/monitoring/lazy-component';
import { WriteOutcomes } from '@workspace-ui/notices/write-outcomes';
import { memo, useMemo } from 'react';
import { NoticesProvider, useNotices } from './components/actions/notices';
import { workspaceLabelOf } from './connections/connection-label';
import { useWorkspaceLabel, WorkspaceLabelContext } from './connections/workspace-label-context';
import { appCopyFor } from './language/app-copy';
import { loadActivity, loadAgents, loadFirstRun, loadSettings } from './pages/load-pages';
import { createPageActions, type PageActions } from './pages/page-actions';
import { WorkspacePage } from './pages/workspace/workspace-page';
import { RENDERER_VERSION } from './platform/ipc/defaults';
import { DesktopApi } from './platform/ipc/desktop-api';
import { AppShell } from './shell/app-shell';
import { BootSplash } from './shell/boot-splash';
import { DownloadNotices } from './shell/download-notices';
import { RoutePanel } from './shell/route-panel';
import { UnreadableFilesNotice } from './shell/unreadable-files-notice';
import { useAppController } from './state/use-app-controller';
import { AppearanceProvider } from './theme/appearance-provider';

const Workspace = memo(WorkspacePage);
const loadLeaveDialog = async () => ({ default: (await import('./shell/leave-dialog')).LeaveDialog });
const PAGE_COMING = <LoadingNote />;

/** Renders the splash, the onboarding wizard or the shell with its pages. */
export function App() {
  const app = useAppController();
  const actions = useMemo(() => createPageActions(app.controller), [app.controller]);
  const question = useObservable(app.controller.leaving.question);
  const { booting, credentialsState, preferences, showOnboarding, snapshot } = app.state;
  const workspaceLabel = workspaceLabelOf(snapshot, credentialsState, preferences.language);
  return (
    <AppearanceProvider language={preferences.language} theme={preferences.theme}>
      <NoticesProvider>
        <DownloadNotices language={preferences.language} />
        <UnreadableFilesNotice language={preferences.language} />
        {question && (
          <LazyComponent
            load={loadLeaveDialog}
            contentProps={{ ...question, language: preferences.language }}
          />
        )}
        {/* Outlasts the connections, so that a write that one of them cuts off is still told. */}
        <WriteOutcomes>
          <WorkspaceLabelContext value={workspaceLabel}>
            {booting ? (
              <BootSplash />
            ) : showOnboarding ? (
              <FirstRun {...app} actions={actions} />
            ) : (
              <Shell {...app} actions={actions} />
            )}
          </WorkspaceLabelContext>
        </WriteOutcomes>
      </NoticesProvider>
    </AppearanceProvider>
  );
}

interface AppProps extends ReturnType<typeof useAppController> {
  actions: PageActions;
}

function FirstRun({ controller, actions, state, hub }: AppProps) {
  const { notify } = useNotices();
  const { preferences, updaterState } = state;
  return (
    <LazyComponent
      load={loadFirstRun}
      fallback={<BootSplash />}
      contentProps={{
        ...actions.onboarding,
        agentBatch: hub.agentBatch,
        agents: hub.agents,
        copy: appCopyFor(preferences.language),
        credentialsState: state.credentialsState,
        currentVersion: updaterState.currentVersion || RENDERER_VERSION,
        listFailures: hub.listFailures,
        loadingAgents: hub.loadingAgents,
        loadingMemories: hub.loadingMemories,
        machinesState: state.machinesState,
        memories: hub.memories,
        platform: DesktopApi.platform(),
        preferences,
        skills: hub.skills,
        startAtConnect: state.onboardingOpenedManually,
        updaterState,
        onStartBackgroundImport: (request) =>
          controller.handleStartBackgroundImport(request, ({ message }) =>
            notify({ ok: false, text: message }),
          ),
      }}
    />
  );
}

function Shell({ controller, actions, state, activity, hub }: AppProps) {
  const { credentialsState, machinesState, mountedRoutes, preferences, route, snapshot, updaterState } =
    state;
  const { language } = preferences;
  const copy = appCopyFor(language);
  const platform = DesktopApi.platform();
  const workspaceLabel = useWorkspaceLabel();
  const hasActivity =
    activity.sessions.length > 0 || Object.values(activity.sessionCountsByAgent).some((count) => count > 0);
  return (
    <AppShell
      activeRoute={route}
      copy={copy}
      hasActivity={hasActivity}
      language={language}
      platform={platform}
      updaterState={updaterState}
      onDownloadUpdate={controller.handleDownloadUpdate}
      onInstallUpdate={controller.handleInstallUpdate}
      onSelectRoute={controller.handleSelectRoute}
    >
      <RoutePanel route="workspace" active={route === 'workspace'}>
        <Workspace
          {...actions.workspace}
          active={route === 'workspace'}
          agents={hub.agents}
          backgroundMemoryBatch={hub.memoryBatch}
          backgroundSkillBatch={hub.skillBatch}
          connecting={state.connecting}
          credentialsState={credentialsState}
          folderSyncState={state.folderSyncState}
          leaving={controller.leaving}
          machinesState={machinesState}
          pendingOpenUri={state.pendingWorkspaceUri}
          preferences={preferences}
          snapshot={snapshot}
        />
      </RoutePanel>
      {mountedRoutes.activity && (
        <RoutePanel route="activity" active={route === 'activity'}>
          <LazyComponent
            load={loadActivity}
            fallback={PAGE_COMING}
            contentProps={{
              ...actions.activity,
              active: route === 'activity',
              agents: hub.agents,
              connected: snapshot.connected,
              copy,
              detail: activity.sessionDetail,
              language,
              loading: activity.loadingActivity,
              loadingDetail: activity.loadingDetail,
              machinesState,
              selectedSessionId: activity.selectedSessionId,
              sessionAgentFilter: activity.sessionAgentFilter,
              sessionCountsByAgent: activity.sessionCountsByAgent,
              sessionFailure: activity.sessionFailure,
              sessionFailuresByAgent: activity.sessionFailuresByAgent,
              sessions: activity.sessions,
              workspaceLabel,
            }}
          />
        </RoutePanel>
      )}
      {mountedRoutes.agents && (
        <RoutePanel route="agents" active={route === 'agents'}>
          <LazyComponent
            load={loadAgents}
            fallback={PAGE_COMING}
            contentProps={{
              ...actions.agents,
              active: route === 'agents',
              agents: hub.agents,
              connected: snapshot.connected,
              language,
              listFailures: hub.listFailures,
              loadingAgents: hub.loadingAgents,
              loadingMemories: hub.loadingMemories,
              loadingMoreSessions: activity.loadingMoreHubSessions,
              loadingSessions: activity.loadingHubSessions,
              loadingSkills: hub.loadingSkills,
              machinesState,
              memories: hub.memories,
              memoryBatch: hub.memoryBatch,
              recentSessions: activity.sessions,
              sessionAgentFilter: activity.hubSessionAgentFilter,
              sessionBatch: activity.sessionBatch,
              sessionCountsByAgent: activity.sessionCountsByAgent,
              sessionFailure: activity.sessionFailure,
              sessionFailuresByAgent: activity.sessionFailuresByAgent,
              sessionHasMore: activity.hubSessionHasMore,
              sessions: activity.hubSessions,
              skillBatch: hub.skillBatch,
              skills: hub.skills,
              workspaceLabel,
            }}
          />
        </RoutePanel>
      )}
      {mountedRoutes.settings && (
        <RoutePanel route="settings" active={route === 'settings'}>
          <LazyComponent
            load={loadSettings}
            fallback={PAGE_COMING}
            contentProps={{
              ...actions.settings,
              active: route === 'settings',
              credentialsState,
              initialRelogin: state.pendingRelogin,
              initialSection: state.pendingSettingsSection,
              machinesState,
              platform,
              preferences,
              snapshot,
              updaterState,
            }}
          />
        </RoutePanel>
      )}
    </AppShell>
  );
}
