/*
 * Collects the same findings as the local search, but from another machine, with one Python script
 * for all agents. findOnRemoteMachine sends the catalog entries as data, checks the form of the
 * answer and returns a lookup by agent. The answer is untyped, so readFindings rebuilds each
 * result field by field.
 */
import type { RemoteMachine } from '@shared/machines';
import { type Fields, fieldsOf, textField, textListField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import type { AgentSpec } from '../agent-catalog';
import { type ConfiguredServer, parseKxCliConf, serverIn } from '../configuration/kxcli-conf';
import { mcpConfigurationPaths } from '../configuration/mcp-entry';
import { SCRIPT_TOOL_DIRS } from '../tool-directories';
import { ACTING_PARTS } from './acting-parts';
import type { AgentFindings } from './agent-info';
import agentsPart from './remote-probe/agents.py?raw';
import filesPart from './remote-probe/files.py?raw';
import pluginsPart from './remote-probe/installed-plugins.py?raw';

export type RemoteFindings = ({ ok: true } & FoundAgents) | { ok: false; error: string };

interface FoundAgents {
  /**
   * An agent that the answer doesn't mention gets empty lists rather than an error.
   */
  of(spec: AgentSpec): AgentFindings;
  configured: ConfiguredServer | null;
}

/**
 * The parts run as one script and share one namespace, so their top-level names must not clash.
 */
const REMOTE_AGENTS_PROBE_PY = [filesPart, pluginsPart, agentsPart].join('\n');
const TIMEOUT_MS = 25_000;

/** Detects all agents with one remote script. Never throws. */
export async function findOnRemoteMachine(
  specs: readonly AgentSpec[],
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<RemoteFindings> {
  // The MCP paths are worked out here and sent along, so the script gets them as plain data.
  const probed = specs.map((spec) => ({ ...spec, mcpConfigurations: mcpConfigurationPaths(spec) }));
  const response = await machines.execPythonJson(
    machine,
    REMOTE_AGENTS_PROBE_PY,
    { specs: probed, toolDirs: SCRIPT_TOOL_DIRS, actingParts: ACTING_PARTS },
    TIMEOUT_MS,
  );
  if (!response.ok) return response;
  const { results, kxCliConf } = fieldsOf(response.data);
  if (!Array.isArray(results)) return { ok: false, error: '远端返回格式无效' };
  const agents = results.map(fieldsOf);
  // The script returns the settings as text, and they are parsed on this side. Without text,
  // configured is null.
  const conf = typeof kxCliConf === 'string' ? parseKxCliConf(kxCliConf) : null;
  return {
    ok: true,
    of: (spec) => readFindings(agents.find(({ id }) => id === spec.id) ?? {}),
    configured: conf && serverIn(conf),
  };
}

function readFindings(agent: Fields): AgentFindings {
  return {
    runtimeEvidence: textListField(agent, 'runtimeEvidence'),
    configDirEvidence: textListField(agent, 'configDirEvidence'),
    pluginMatches: textListField(agent, 'pluginMatches'),
    mcpMatches: textListField(agent, 'mcpMatches'),
    hookMatches: textListField(agent, 'hookMatches'),
    unreadable: textListField(agent, 'unreadable'),
    configPath: textField(agent, 'configPath'),
    pluginVersion: textField(agent, 'pluginVersion'),
    mcpEntries: Array.isArray(agent.mcpEntries) ? agent.mcpEntries : [],
  };
}
