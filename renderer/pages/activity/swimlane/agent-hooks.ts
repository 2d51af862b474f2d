import { AGENTS, isKnownAgent } from '@shared/agents';
import type { AgentHookSpec } from '@shared/agents/agent-record';

const DEFAULT_AGENT_HOOKS: AgentHookSpec = {
  sessionStartHook: 'SessionStart',
  sessionStartApi: 'GET /api/v1/content/read',
  recallHook: 'UserPromptSubmit',
  recallApi: 'POST /api/v1/search/search',
  captureHook: 'Stop',
  captureApi: 'POST /api/v1/sessions/{id}/messages',
  commitHook: 'Stop / SessionEnd',
  commitApi: 'POST /api/v1/sessions/{id}/commit',
};

export function integrationHooksFor(agentId: string): AgentHookSpec {
  const hooks = isKnownAgent(agentId) ? AGENTS[agentId].hooks : 'usual';
  return hooks === 'usual' ? DEFAULT_AGENT_HOOKS : { ...DEFAULT_AGENT_HOOKS, ...hooks };
}

/** The terms that the timeline uses for an agent's memory integration. */
export interface PluginMechanism {
  hooks: AgentHookSpec;
  /** The term for a hook. */
  prefix: string;
}
