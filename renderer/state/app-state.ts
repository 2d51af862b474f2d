import {
  DEFAULT_CREDENTIALS_STATE,
  DEFAULT_FOLDER_SYNC_STATE,
  DEFAULT_MACHINES_STATE,
  DEFAULT_PREFERENCES,
  DEFAULT_UPDATER_STATE,
  DISCONNECTED_SNAPSHOT,
} from '@renderer/platform/ipc/defaults';
import type { CredentialsState, WorkspaceSnapshot } from '@shared/connections';
import type { FolderSyncState } from '@shared/folder-sync';
import type { UpdaterState } from '@shared/kit-records';
import type { MachinesState } from '@shared/machines';
import type { DesktopPreferences } from '@shared/preferences';

export type AppRoute = 'workspace' | 'activity' | 'agents' | 'settings';

export interface AppState {
  booting: boolean;
  preferences: DesktopPreferences;
  credentialsState: CredentialsState;
  snapshot: WorkspaceSnapshot;
  /** Until the first snapshot is in, nobody knows whether there is a connection. */
  connecting: boolean;
  updaterState: UpdaterState;
  folderSyncState: FolderSyncState;
  machinesState: MachinesState;
  route: AppRoute;
  /** Pages stay once they have been shown. */
  mountedRoutes: Record<AppRoute, boolean>;
  showOnboarding: boolean;
  onboardingOpenedManually: boolean;
  /** Requests to other pages: whoever takes one sets it back to null. */
  pendingRelogin: ReloginRequest | null;
  pendingSettingsSection: 'remote' | null;
  pendingWorkspaceUri: OpenUriRequest | null;
}

export interface ReloginRequest {
  email: string;
  /** Why, as the server said it. */
  message?: string;
}

export interface OpenUriRequest {
  /** Its own for each request: the same address can be asked for again. */
  id: number;
  uri: string;
}

export const createAppState = (
  appearance: Pick<DesktopPreferences, 'language' | 'theme'> = DEFAULT_PREFERENCES,
): AppState => ({
  booting: true,
  preferences: { ...DEFAULT_PREFERENCES, language: appearance.language, theme: appearance.theme },
  credentialsState: DEFAULT_CREDENTIALS_STATE,
  snapshot: DISCONNECTED_SNAPSHOT,
  connecting: true,
  updaterState: DEFAULT_UPDATER_STATE,
  folderSyncState: DEFAULT_FOLDER_SYNC_STATE,
  machinesState: DEFAULT_MACHINES_STATE,
  route: 'workspace',
  mountedRoutes: { workspace: true, activity: false, agents: false, settings: false },
  showOnboarding: false,
  onboardingOpenedManually: false,
  pendingRelogin: null,
  pendingSettingsSection: null,
  pendingWorkspaceUri: null,
});
