/** The server connections that the user has saved, and the one in use. */
export type ConnectionMode = 'email' | 'api-key' | 'none';
export type ProfileKind = 'email' | 'hosted-apikey' | 'self-hosted';

export interface HeaderEntry {
  key: string;
  value: string;
}

/** A saved connection as the interface may see it: the API key only masked. */
export interface ProfileSummary {
  id: string;
  kind: ProfileKind;
  name: string;
  baseUrl: string;
  maskedApiKey: string;
  extraHeaders: HeaderEntry[];
  agentId?: string;
  accountId?: string;
  userId?: string;
  machineId?: string;
  machineName?: string;
  remoteOriginalUrl?: string;
  viaSshTunnel?: true;
  verifiedAt?: string;
  email?: string;
  libraryName?: string;
  autoRelogin?: boolean;
  sessionExpired?: boolean;
  /** The stored key can no longer be decrypted. */
  needsKeyUpdate?: true;
  /** The server no longer accepts the key. */
  keyRefused?: true;
  /** The stored key belongs to the system keychain of an earlier version. */
  legacyKeychain?: true;
}

/** The product's command-line configuration found on the active machine, for the import offer. */
export interface DetectedLocalConfig {
  baseUrl: string;
  machineId: string;
  machineName: string;
  maskedApiKey: string;
  profileName: string;
  sourceLabel: string;
  sourcePath: string;
  remoteOriginalUrl?: string;
}

export interface CredentialsState {
  activeMode: ConnectionMode;
  activeProfileId: string | null;
  detectedLocalConfig: DetectedLocalConfig | null;
  encryptionAvailable: boolean;
  profiles: ProfileSummary[];
}

export interface ConnectionTestRequest {
  /** The saved connection that is being edited: its tunnel is used for an address on its machine. */
  id?: string;
  baseUrl: string;
  apiKey: string;
  extraHeaders?: HeaderEntry[];
}

export interface ConnectionTestResult {
  ok: boolean;
  message: string;
  status?: number;
  accountId?: string;
  userId?: string;
  serverVersion?: string;
  kind?: Exclude<ProfileKind, 'email'>;
}

export interface SaveConnectionRequest extends ConnectionTestRequest {
  activate?: boolean;
  agentId?: string;
  name?: string;
}

export interface CredentialsActionResult {
  ok: boolean;
  message?: string;
  needsKeyUpdate?: true;
  state: CredentialsState;
}

/** The library, space and user for which requests are made. */
export interface ScopeSelection {
  libraryId: string;
  libraryName: string;
  spaceId: string;
  spaceName: string;
  userId: string;
  userName: string;
}

interface Named {
  id: string;
  name: string;
}

export interface MemberSpace extends Named {
  users: Named[];
}

export interface MemberLibrary extends Named {
  edition: 'personal' | 'enterprise';
  spaces: MemberSpace[];
}

/** The connection as the interface shows it. */
export interface WorkspaceSnapshot {
  connected: boolean;
  mode: ConnectionMode;
  connectionLabel: string;
  baseUrl?: string;
  libraries: MemberLibrary[];
  selection: ScopeSelection | null;
  /** The saved connection in use, also while its session has expired. Empty when there is none. */
  profileId: string;
  /** Identifies the account and scope, so that a write can't reach another one. Empty while disconnected. */
  targetKey: string;
}

/** The server that sync records belong to. `targetKey` is empty while nothing is connected. */
export interface SyncTarget {
  connected: boolean;
  mode: ConnectionMode;
  targetKey: string;
  baseUrl?: string;
  /** Never leaves the main process. */
  apiKey?: string;
  remoteOriginalUrl?: string;
  selection?: ScopeSelection | null;
}

export interface EmailSessionInfo {
  authenticated: boolean;
  checkedAt: string;
  csrfToken?: '[present]';
  email?: string;
}

export type EmailLoginResult =
  | { ok: true; email: string; profileId: string; autoReloginEnabled: boolean }
  | { ok: false; message: string; errorCode?: string };

export interface SwitchOptions {
  /** Finds out whether the connection works, and leaves the present one in use. */
  testOnly?: boolean;
}

export interface ConnectionSwitchResult {
  ok: boolean;
  message: string;
  snapshot: WorkspaceSnapshot;
  state: CredentialsState;
  email?: string;
  needsRelogin?: boolean;
  needsKeyUpdate?: boolean;
  profileId?: string;
}

export interface ConnectionRemovalResult {
  ok: true;
  snapshot: WorkspaceSnapshot;
  state: CredentialsState;
}

export interface ActivityReportResult {
  ok: boolean;
  skipped?: boolean;
  errorCode?: string;
}

/** The only record that sends an unmasked API key to the interface. */
export interface AgentConnectContext {
  apiKey: string;
  baseUrl: string;
}

export interface CloudWatchItem {
  id: string;
  name: string;
  source: string;
  target?: string;
  active: boolean;
  interval?: number;
  lastRun?: string;
}

export interface CloudWatchChange {
  type: 'update' | 'delete' | 'trigger';
  id: string;
  active?: boolean;
  interval?: number;
}

export function scopeSelectionOf(library: Named, space: Named, user: Named): ScopeSelection {
  return {
    libraryId: library.id,
    libraryName: library.name,
    spaceId: space.id,
    spaceName: space.name,
    userId: user.id,
    userName: user.name,
  };
}

export function createDisconnectedWorkspaceSnapshot(): WorkspaceSnapshot {
  return {
    connected: false,
    connectionLabel: '未连接',
    libraries: [],
    mode: 'none',
    profileId: '',
    selection: null,
    targetKey: '',
  };
}
