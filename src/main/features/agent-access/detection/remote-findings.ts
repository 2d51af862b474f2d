import type { RemoteMachine } from '@shared/machines';
import { type Fields, fieldsOf, textField, textListField } from '@shared/untyped-input';
import type { RemoteMachineService } from '../../remote-machine/remote-machine.service';
import type { AgentSpec } from '../agent-catalog';
import { type ConfiguredServer, parseKxCliConf, serverIn } from '../configuration/kxcli-conf';
import { SCRIPT_TOOL_DIRS } from '../tool-directories';
import type { AgentFindings } from './agent-info';
import agentsPart from './remote-probe/agents.py?raw';
import filesPart from './remote-probe/files.py?raw';
import pluginsPart from './remote-probe/installed-plugins.py?raw';

export interface RemoteFindings {
  of(spec: AgentSpec): AgentFindings;
  configured: ConfiguredServer | null;
  /** Set when the probe of the machine failed. */
  error?: string;
}

const REMOTE_AGENTS_PROBE_PY = [filesPart, pluginsPart, agentsPart].join('\n');
const TIMEOUT_MS = 25_000;

/** Detects all agents with one remote script. Never throws. */
export async function findOnRemoteMachine(
  specs: readonly AgentSpec[],
  machine: RemoteMachine,
  machines: RemoteMachineService,
): Promise<RemoteFindings> {
  const payload = { specs, toolDirs: SCRIPT_TOOL_DIRS };
  const answer = await machines.execPythonJson(machine, REMOTE_AGENTS_PROBE_PY, payload, TIMEOUT_MS);
  const { results, kxCliConf } = fieldsOf(answer.ok ? answer.data : undefined);
  const agents = Array.isArray(results) ? results.map(fieldsOf) : [];
  const conf = typeof kxCliConf === 'string' ? parseKxCliConf(kxCliConf) : null;
  return {
    of: (spec) => readFindings(agents.find(({ id }) => id === spec.id) ?? {}),
    configured: conf && serverIn(conf),
    error: answer.ok ? undefined : answer.error || 'SSH 连接异常',
  };
}

function readFindings(agent: Fields): AgentFindings {
  return {
    runtimeEvidence: textListField(agent, 'runtimeEvidence'),
    configDirEvidence: textListField(agent, 'configDirEvidence'),
    pluginMatches: textListField(agent, 'pluginMatches'),
    mcpMatches: textListField(agent, 'mcpMatches'),
    hookMatches: textListField(agent, 'hookMatches'),
    configPath: textField(agent, 'configPath'),
    pluginVersion: textField(agent, 'pluginVersion'),
  };
}
