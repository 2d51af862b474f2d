import type { AgentInfo } from '@shared/agents';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import { type ConfiguredServer, isSameEndpoint } from '../configuration/kxcli-conf';
import { serverInEntry } from '../configuration/mcp-entry';
import { buildInstallCommand } from '../installer/install-command';
import { evaluateAgentPluginStatus } from './agent-plugin-status';
import { type PluginVersions, resolveLatestPluginVersionForAgent } from './latest-plugin-versions';

/** The evidence of one agent on a machine. Matches are paths as written in the catalog. */
export interface AgentFindings {
  /** Programs, applications and instances, each with a label. */
  runtimeEvidence: string[];
  /** Configuration directories, which may be left over from an uninstalled agent. */
  configDirEvidence: string[];
  /** The paths in which the product's integration was found. */
  pluginMatches: string[];
  mcpMatches: string[];
  hookMatches: string[];
  /** Files that may hold the integration or its entry, but can't be read or parsed. */
  unreadable: string[];
  /** The path as resolved on that machine. */
  configPath?: string;
  pluginVersion?: string;
  /** The product's entries in the agent's own MCP configuration. */
  mcpEntries: unknown[];
}

/** The inputs to detection that are common to all agents. */
export interface DetectionContext {
  isRemote: boolean;
  /** Determines the syntax of the install command. */
  platform: NodeJS.Platform;
  connection: ActiveConnection;
  /** The server in the machine's own configuration. */
  configured: ConfiguredServer | null;
  latestVersions: PluginVersions;
  /** Returns the message for a missing agent, mentioning its leftover directory if any. */
  describeAbsence(leftover?: string): string;
}

export function describeAgent(
  spec: AgentSpec,
  findings: AgentFindings,
  context: DetectionContext,
): AgentInfo {
  const { connection, configured } = context;
  const { detected, connected, evidence, integrationEvidence } = judgePresence(spec, findings);
  const status = evaluateAgentPluginStatus({
    agentId: spec.id,
    isRemote: context.isRemote,
    connected,
    installedPluginVersion: findings.pluginVersion,
    latestPluginVersion: resolveLatestPluginVersionForAgent(spec, context.latestVersions),
    configured,
    ownServers: findings.mcpEntries.flatMap((entry) => serverInEntry(entry) ?? []),
    connection,
    unreadablePath: findings.unreadable[0],
  });
  const isSameServer = isSameEndpoint(configured?.url, connection.baseUrl);
  return {
    id: spec.id,
    name: spec.name,
    initials: spec.initials,
    description: spec.description,
    kind: spec.kind,
    installMode: spec.installMode,
    installerHarness: spec.installerHarness,
    supportsHook: spec.supportsHook,
    supportsMcp: spec.supportsMcp,
    detected,
    connected,
    mcpConnected: findings.mcpMatches.length > 0,
    hookConnected: findings.hookMatches.length > 0,
    evidence,
    integrationEvidence,
    runtimeDetail: detected
      ? (evidence[0] ?? integrationEvidence[0] ?? spec.name)
      : context.describeAbsence(findings.configDirEvidence[0]),
    configPath: findings.configPath ?? spec.configPaths[0],
    configuredUrl: configured?.url || undefined,
    replacesServer: !!configured?.url && !connection.isOutOfReach && !isSameServer,
    replacesKey:
      isSameServer && !!configured?.apiKey && !!connection.apiKey && configured.apiKey !== connection.apiKey,
    installCommand: buildInstallCommand(spec, connection, context.platform),
    installedPluginVersion: findings.pluginVersion,
    ...status,
  };
}

/** Decides whether an agent is installed, connected, or only a leftover directory. */
function judgePresence(spec: AgentSpec, findings: AgentFindings) {
  const { runtimeEvidence, configDirEvidence, pluginMatches, mcpMatches, hookMatches } = findings;
  const integrationEvidence = [...new Set([...pluginMatches, ...mcpMatches, ...hookMatches])];
  const isConfigured = integrationEvidence.length > 0;
  // Connecting any agent writes the command line's configuration, whether its command is there or not.
  const connected = isConfigured && (spec.installMode !== 'cli' || runtimeEvidence.length > 0);
  const isConfigDirProof = isConfigured || !hasRuntimeProbes(spec);
  const evidence = runtimeEvidence.length || !isConfigDirProof ? runtimeEvidence : configDirEvidence;
  return { detected: isConfigured || evidence.length > 0, connected, evidence, integrationEvidence };
}

/** An agent without a program of its own is detected by its configuration alone. */
function hasRuntimeProbes({ id, commands, binaryPaths, appPaths }: AgentSpec): boolean {
  return id === 'hollowmere' || [commands, binaryPaths, appPaths].some(({ length }) => length > 0);
}
