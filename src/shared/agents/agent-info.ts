import type { AgentIntegration } from './agent-record';

/** "unknown" means that a file which would tell can't be read. */
type PluginStatus = 'not-installed' | 'outdated' | 'config-mismatch' | 'ready' | 'unknown';

/** One coding agent as it was found on the active machine. */
export interface AgentInfo {
  id: string;
  name: string;
  initials: string;
  description: string;
  kind: AgentIntegration['kind'];
  installMode: AgentIntegration['installMode'];
  installerHarness?: string;
  supportsHook: boolean;
  supportsMcp: boolean;
  /** True when the agent is installed on the machine. */
  detected: boolean;
  /** True when the product's integration is installed in the agent. */
  connected: boolean;
  mcpConnected: boolean;
  hookConnected: boolean;
  evidence: string[];
  integrationEvidence: string[];
  runtimeDetail: string;
  configPath: string;
  configuredUrl?: string;
  /** True if connecting this agent moves all agents of its machine to another server. */
  replacesServer: boolean;
  /** True if it moves them to another key of the same server, which may be another user's. */
  replacesKey: boolean;
  /** The machine's command-line configuration names the active connection. */
  configSynced: boolean;
  /** For display: the API key is masked. */
  installCommand: string;
  installedPluginVersion?: string;
  latestPluginVersion?: string;
  pluginStatus: PluginStatus;
  pluginStatusMessage: string;
}

export interface AgentSyncResult {
  agentId: string;
  ok: boolean;
  message: string;
  command?: string;
  configPath?: string;
}

export interface AgentInstallResult extends AgentSyncResult {
  /** The end of the installer's output. */
  output?: string;
}
