import { App as KitApp } from 'antd';
import { memo, useMemo } from 'react';
import { ActivityPage } from './activity/activity-page';
import { AgentHubPage } from './agents/agent-hub-page';
import { BootSplash } from './boot-splash';
import { workspaceLabelOf } from './connections/connection-label';
import { RENDERER_VERSION } from './ipc/defaults';
import { DesktopApi } from './ipc/desktop-api';
import { appCopyFor } from './language/app-copy';
import { OnboardingWizard } from './onboarding/onboarding-wizard';
import { createPageActions, type PageActions } from './page-actions';
import { SettingsPage } from './settings/settings-page';
import { AppShell } from './shell/app-shell';
import { RoutePanel } from './shell/route-panel';
import { useAppController } from './state/use-app-controller';
import { AppearanceProvider } from './theme/appearance-provider';
import { WorkspacePage } from './workspace/workspace-page';

// A hidden page costs nothing while its own data stays the same.
const Workspace = memo(WorkspacePage);
const Activity = memo(ActivityPage);
const Agents = memo(AgentHubPage);
const Settings = memo(SettingsPage);

/** The splash, the first run or the shell with its pages. */
export function App() {
  const app = useAppController();
  const actions = useMemo(() => createPageActions(app.controller), [app.controller]);
  const { booting, preferences, showOnboarding } = app.state;
  return (
    <AppearanceProvider language={preferences.language} theme={preferences.theme}>
      {booting ? (
        <BootSplash />
      ) : showOnboarding ? (
        <FirstRun {...app} actions={actions} />
      ) : (
        <Shell {...app} actions={actions} />
      )}
    </AppearanceProvider>
  );
}

interface AppProps extends ReturnType<typeof useAppController> {
  actions: PageActions;
}

function FirstRun({ controller, actions, state, hub }: AppProps) {
  const { message } = KitApp.useApp();
  const { preferences, updaterState } = state;
  return (
    <OnboardingWizard
      {...actions.onboarding}
      agentBatch={hub.agentBatch}
      agents={hub.agents}
      copy={appCopyFor(preferences.language)}
      credentialsState={state.credentialsState}
      currentVersion={updaterState.currentVersion || RENDERER_VERSION}
      loadingAgents={hub.loadingAgents}
      memories={hub.memories}
      platform={DesktopApi.platform()}
      preferences={preferences}
      skills={hub.skills}
      startAtConnect={state.onboardingOpenedManually}
      updaterState={updaterState}
      onStartBackgroundImport={(request) =>
        controller.handleStartBackgroundImport(request, (error) => message.error(error.message))
      }
    />
  );
}

function Shell({ controller, actions, state, activity, hub }: AppProps) {
  const { credentialsState, machinesState, mountedRoutes, preferences, route, snapshot, updaterState } =
    state;
  const { language } = preferences;
  const copy = appCopyFor(language);
  const platform = DesktopApi.platform();
  const workspaceLabel = workspaceLabelOf(snapshot, credentialsState, language);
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
          machinesState={machinesState}
          pendingOpenUri={state.pendingWorkspaceUri}
          preferences={preferences}
          snapshot={snapshot}
          workspaceLabel={workspaceLabel}
        />
      </RoutePanel>
      {mountedRoutes.activity && (
        <RoutePanel route="activity" active={route === 'activity'}>
          <Activity
            {...actions.activity}
            active={route === 'activity'}
            agents={hub.agents}
            connected={snapshot.connected}
            copy={copy}
            detail={activity.sessionDetail}
            language={language}
            loading={activity.loadingActivity}
            loadingDetail={activity.loadingDetail}
            machinesState={machinesState}
            selectedSessionId={activity.selectedSessionId}
            sessionAgentFilter={activity.sessionAgentFilter}
            sessionCountsByAgent={activity.sessionCountsByAgent}
            sessions={activity.sessions}
            workspaceLabel={workspaceLabel}
          />
        </RoutePanel>
      )}
      {mountedRoutes.agents && (
        <RoutePanel route="agents" active={route === 'agents'}>
          <Agents
            {...actions.agents}
            active={route === 'agents'}
            agents={hub.agents}
            connected={snapshot.connected}
            language={language}
            loadingAgents={hub.loadingAgents}
            loadingMemories={hub.loadingMemories}
            loadingMoreSessions={activity.loadingMoreHubSessions}
            loadingSessions={activity.loadingHubSessions}
            loadingSkills={hub.loadingSkills}
            machinesState={machinesState}
            memories={hub.memories}
            memoryBatch={hub.memoryBatch}
            sessionAgentFilter={activity.hubSessionAgentFilter}
            sessionBatch={activity.sessionBatch}
            sessionCountsByAgent={activity.sessionCountsByAgent}
            sessionHasMore={activity.hubSessionHasMore}
            sessions={activity.hubSessions}
            sessionTotal={activity.hubSessionTotal}
            skillBatch={hub.skillBatch}
            skills={hub.skills}
            workspaceLabel={workspaceLabel}
          />
        </RoutePanel>
      )}
      {mountedRoutes.settings && (
        <RoutePanel route="settings" active={route === 'settings'}>
          <Settings
            {...actions.settings}
            active={route === 'settings'}
            credentialsState={credentialsState}
            initialRelogin={state.pendingRelogin}
            initialSection={state.pendingSettingsSection}
            machinesState={machinesState}
            platform={platform}
            preferences={preferences}
            snapshot={snapshot}
            updaterState={updaterState}
          />
        </RoutePanel>
      )}
    </AppShell>
  );
}
