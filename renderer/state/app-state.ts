import {
  DEFAULT_CREDENTIALS_STATE,
  DEFAULT_FOLDER_SYNC_STATE,
  DEFAULT_MACHINES_STATE,
  DEFAULT_PREFERENCES,
  DEFAULT_UPDATER_STATE,
  DISCONNECTED_SNAPSHOT,
} from '@renderer/platform/ipc/defaults';
import type { CredentialsState, WorkspaceSnapshot } from '@shared/connections';
import type { UpdaterState } from '@shared/desktop-kit-types';
import type { FolderSyncState } from '@shared/folder-sync';
import type { MachinesState } from '@shared/machines';
import type { DesktopPreferences } from '@shared/preferences';

export type AppRoute = 'workspace' | 'activity' | 'agents' | 'settings';

export interface AppState {
  booting: boolean;
  preferences: DesktopPreferences;
  credentialsState: CredentialsState;
  snapshot: WorkspaceSnapshot;
  /** True until the first snapshot arrives, while the connection state is unknown. */
  connecting: boolean;
  updaterState: UpdaterState;
  folderSyncState: FolderSyncState;
  machinesState: MachinesState;
  route: AppRoute;
  /** Pages stay mounted once they have been shown. */
  mountedRoutes: Record<AppRoute, boolean>;
  showOnboarding: boolean;
  onboardingOpenedManually: boolean;
  /** Requests to other pages. The page that handles one resets it to null. */
  pendingRelogin: ReloginRequest | null;
  pendingSettingsSection: 'account' | 'remote' | null;
  pendingWorkspaceUri: OpenUriRequest | null;
}

interface ReloginRequest {
  email: string;
  /** The server's reason. */
  message?: string;
}

interface OpenUriRequest {
  /** Unique per request, so that the same URI can be requested again. */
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
