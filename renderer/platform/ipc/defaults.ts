import { PRODUCT_SETTINGS } from '@config/product.config';
import type { CredentialsState, WorkspaceSnapshot } from '@shared/connections';
import { createDisconnectedWorkspaceSnapshot } from '@shared/connections';
import type { UpdaterState } from '@shared/desktop-kit-types';
import type { FolderSyncState } from '@shared/folder-sync';
import { LOCAL_MACHINE_ID, type MachinesState } from '@shared/machines';

export { DEFAULT_PREFERENCES } from '@shared/preferences';

/** Defaults that the pages show until the main process has responded. */
export const RENDERER_VERSION = PRODUCT_SETTINGS.version;

export const DEFAULT_CREDENTIALS_STATE: Readonly<CredentialsState> = {
  activeMode: 'none',
  activeProfileId: null,
  detectedLocalConfig: null,
  encryptionAvailable: false,
  profiles: [],
};

export const DISCONNECTED_SNAPSHOT: Readonly<WorkspaceSnapshot> = createDisconnectedWorkspaceSnapshot();

export const DEFAULT_UPDATER_STATE: Readonly<UpdaterState> = {
  branch: '',
  buildId: '',
  currentVersion: RENDERER_VERSION,
  downloadProgress: 0,
  errorMessage: '',
  forceUpdate: false,
  latestVersion: null,
  projectId: '',
  releaseNotes: '',
  rollback: false,
  status: 'idle',
  supported: false,
};

export const DEFAULT_FOLDER_SYNC_STATE: Readonly<FolderSyncState> = {
  activeCount: 0,
  needsUserCount: 0,
  rules: [],
};

export const DEFAULT_MACHINES_STATE: Readonly<MachinesState> = {
  activeMachineId: LOCAL_MACHINE_ID,
  machines: [],
  sshConfigHosts: [],
};
