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
  /** The agent as detected. */
  agent: AgentInfo;
  signal?: AbortSignal;
  /** True inside a batch, which shows its own notification at the end. */
  isSilent?: boolean;
}

export type SyncOutcome = Omit<AgentSyncResult, 'agentId'>;
export type InstallOutcome = Omit<AgentInstallResult, 'agentId'>;

/** Detects and connects agents on one machine, local or over SSH. */
export interface AgentMachine {
  /** The prefix for messages about this machine. */
  label: string;
  /** Returns one result per spec, in the same order. */
  detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentInfo[]>;
  /** Points the product's tools to the connected server, without installing anything. */
  sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome>;
  install(installation: AgentInstallation): Promise<InstallOutcome>;
}
