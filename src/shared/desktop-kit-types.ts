/** Types of the operations that desktop-kit itself serves. */
type UpdaterStatus =
  | 'available'
  | 'checking'
  | 'disabled'
  | 'downloaded'
  | 'downloading'
  | 'error'
  | 'idle'
  | 'unsupported'
  | 'up-to-date';

export interface UpdaterState {
  branch: string;
  buildId: string;
  currentVersion: string;
  /** 0 to 100. */
  downloadProgress: number;
  errorMessage: string;
  forceUpdate: boolean;
  latestVersion: string | null;
  projectId: string;
  releaseNotes: string;
  rollback: boolean;
  status: UpdaterStatus;
  supported: boolean;
}

export interface AnalyticsEvent {
  name: string;
  properties?: Record<string, unknown>;
}

export interface AnalyticsConsent {
  enabled: boolean;
  updatedAt: string;
}

export interface BlankScreenConfig {
  autoDetect: boolean;
  rootSelector: string;
  screenshot: boolean;
  partialShot: boolean;
  threshold: number;
  initDetTime?: number;
  runDetTime?: number;
}

export interface GantrelRuntimeConfig {
  bid: string;
  deviceId: string;
  enabled?: boolean;
  env: 'development' | 'production' | 'test';
  release: string;
  renderer: { blankScreen: false | BlankScreenConfig };
}

export interface SystemStatusSnapshot {
  mainProcessId: number;
  platform: string;
  updatedAt: string;
  uptimeSeconds: number;
}

export interface DownloadOutcome {
  ok: boolean;
  name: string;
  /** Empty if the download failed, or if the browser doesn't tell. */
  folder: string;
}
