import { type ComponentType, memo } from 'react';

/** Memoises a page, so that a hidden one doesn't re-render unless its props change. */
const page = async <Props extends object>(view: Promise<ComponentType<Props>>) => ({
  default: memo(await view),
});

// The workspace starts loading during boot, the other pages when they are first shown.
export const loadWorkspaceConnection = () =>
  page(import('./workspace/workspace-connection').then(({ WorkspaceConnection }) => WorkspaceConnection));
export const loadWorkspaceBody = () =>
  page(import('./workspace/workspace-body').then(({ WorkspaceBody }) => WorkspaceBody));
export const loadTaskCenter = () =>
  page(
    import('./workspace/background-tasks/background-task-center').then(
      ({ BackgroundTaskCenter }) => BackgroundTaskCenter,
    ),
  );
export const loadScheduledTasks = () =>
  page(
    import('./workspace/scheduled-tasks/page/scheduled-tasks-panel').then(
      ({ ScheduledTasksPanel }) => ScheduledTasksPanel,
    ),
  );
export const loadActivity = () =>
  page(import('./activity/activity-page').then(({ ActivityPage }) => ActivityPage));
export const loadAgents = () =>
  page(import('./agents/agent-hub-page').then(({ AgentHubPage }) => AgentHubPage));
export const loadSettings = () =>
  page(import('./settings/settings-page').then(({ SettingsPage }) => SettingsPage));
export const loadFirstRun = () =>
  page(import('./onboarding/onboarding-wizard').then(({ OnboardingWizard }) => OnboardingWizard));
export const loadConnectAgentDialog = () =>
  page(
    import('./workspace/connect-agent/connect-agent-dialog').then(
      ({ ConnectAgentDialog }) => ConnectAgentDialog,
    ),
  );
