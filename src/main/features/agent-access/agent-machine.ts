import type { AgentInfo, AgentInstallResult, AgentSyncResult } from '@shared/agents';
import type { ActiveConnection } from './active-connection';
import type { AgentSpec } from './agent-catalog';
import type { PluginVersions } from './detection/latest-plugin-versions';

export interface AgentSearch {
  connection: ActiveConnection;
  latestVersions?: PluginVersions;
  forceRefresh?: boolean;
}

export interface AgentInstallation {
  spec: AgentSpec;
  connection: ActiveConnection;
  /** As detection has found it. */
  agent: AgentInfo;
  signal?: AbortSignal;
  /** True for a part of a batch, which tells of its end itself. */
  isSilent?: boolean;
}

export type SyncOutcome = Omit<AgentSyncResult, 'agentId'>;
export type InstallOutcome = Omit<AgentInstallResult, 'agentId'>;

/** Where agents are found and connected: on this machine or on one behind SSH. */
export interface AgentMachine {
  /** The beginning of messages about it. */
  label: string;
  /** One answer for each row, in its order. */
  detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentInfo[]>;
  /** Points the product's tools to the connected server, without installing anything. */
  sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome>;
  install(installation: AgentInstallation): Promise<InstallOutcome>;
}
