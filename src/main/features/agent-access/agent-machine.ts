import type { AgentInfo, AgentInstallResult, AgentSyncResult } from '@shared/agents';
import type { ActiveConnection } from './active-connection';
import type { AgentSpec } from './agent-catalog';
import type { PluginVersions } from './detection/latest-plugin-versions';
import type { PendingInstallation } from './installer/installations';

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

/** The agents, one for each spec in the same order, or why the machine could not be searched. */
export type AgentDetection = { ok: true; agents: AgentInfo[] } | { ok: false; error: string };

export type SyncOutcome = Omit<AgentSyncResult, 'agentId'>;
export type InstallOutcome = Omit<AgentInstallResult, 'agentId'>;

/** Detects and connects agents on one machine, local or over SSH. */
export interface AgentMachine {
  /** The prefix for messages about this machine. */
  label: string;
  detect(specs: readonly AgentSpec[], search: AgentSearch): Promise<AgentDetection>;
  /** Points the product's tools to the connected server, without installing anything. */
  sync(spec: AgentSpec, connection: ActiveConnection): Promise<SyncOutcome>;
  install(installation: AgentInstallation): Promise<InstallOutcome>;
  /** Reports an installation of an earlier run. Without a connection, its configuration stays as it is. */
  resume(pending: PendingInstallation, spec: AgentSpec, connection?: ActiveConnection): Promise<void>;
}
