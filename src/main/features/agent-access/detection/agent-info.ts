import type { AgentInfo } from '@shared/agents';
import type { ActiveConnection } from '../active-connection';
import type { AgentSpec } from '../agent-catalog';
import type { ConfiguredServer } from '../configuration/kxcli-conf';
import { buildInstallCommand } from '../installer/install-command';
import { evaluateAgentPluginStatus } from './agent-plugin-status';
import { type PluginVersions, resolveLatestPluginVersionForAgent } from './latest-plugin-versions';

/** What a machine shows of one agent. Matches are paths as they stand in the catalog. */
export interface AgentFindings {
  /** Programs, applications and instances, each with a label. */
  runtimeEvidence: string[];
  /** They may be all that is left of an agent. */
  configDirEvidence: string[];
  /** Where the product's integration shows. */
  pluginMatches: string[];
  mcpMatches: string[];
  hookMatches: string[];
  /** As the machine itself writes it. */
  configPath?: string;
  pluginVersion?: string;
}

/** What agents are judged by beside their own traces. */
export interface DetectionContext {
  isRemote: boolean;
  /** Decides how the install command is written. */
  platform: NodeJS.Platform;
  connection: ActiveConnection;
  /** What the machine's own configuration names. */
  configured: ConfiguredServer | null;
  latestVersions: PluginVersions;
  /** The text for an agent that isn't there, with the directory that is left of it. */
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
    connection,
  });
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
    installCommand: buildInstallCommand(spec, connection, context.platform),
    installedPluginVersion: findings.pluginVersion,
    ...status,
  };
}

/** Installed, connected, or only a directory that nobody has tidied up: each has its own proof. */
function judgePresence(spec: AgentSpec, findings: AgentFindings) {
  const { runtimeEvidence, configDirEvidence, pluginMatches, mcpMatches, hookMatches } = findings;
  const integrationEvidence = [...new Set([...pluginMatches, ...mcpMatches, ...hookMatches])];
  const connected = integrationEvidence.length > 0;
  const isConfigDirProof = connected || !hasRuntimeProbes(spec);
  const evidence = runtimeEvidence.length || !isConfigDirProof ? runtimeEvidence : configDirEvidence;
  return { detected: connected || evidence.length > 0, connected, evidence, integrationEvidence };
}

/** An agent without a program of its own is known by its configuration alone. */
function hasRuntimeProbes({ id, commands, binaryPaths, appPaths }: AgentSpec): boolean {
  return id === 'hollowmere' || [commands, binaryPaths, appPaths].some((paths) => paths?.length);
}
