import type { AgentInfo } from '@shared/agents';
import type { AgentMetrics } from './agent-metrics';

/** Whether the agent is installed, or at least configured, on the machine. */
export const isAgentPresent = ({ detected, connected }: AgentInfo): boolean => detected || connected;

/** Whether the client can install the plug-in automatically. */
export const isAgentAutoConnectable = (agent: AgentInfo): boolean =>
  isAgentPresent(agent) && agent.installMode !== 'manual';

/** Whether only a leftover configuration folder was found. */
export const isLeftoverAgent = (agent: AgentInfo): boolean =>
  !isAgentPresent(agent) && /残留|leftover/i.test(agent.runtimeDetail);

export function filterAutoConnectable(agents: AgentInfo[], ids: string[]): string[] {
  const connectable = new Set(agents.filter(isAgentAutoConnectable).map(({ id }) => id));
  return ids.filter((id) => connectable.has(id));
}

export const sortAgentsForConnect = (agents: AgentInfo[]): AgentInfo[] =>
  agents.toSorted((a, b) => first(isAgentPresent, a, b) || ownToolLast(a, b) || first(isConnected, a, b));

export function pickDefaultAgent(agents: AgentInfo[], preferredId: string): AgentInfo | null {
  const present = agents.filter(isAgentPresent);
  return present.find(({ id }) => id === preferredId) ?? present[0] ?? null;
}

export function partitionAgents(agents: AgentInfo[], metrics: ReadonlyMap<string, AgentMetrics>) {
  const assets = ({ id }: AgentInfo) => {
    const own = metrics.get(id);
    return own ? own.sessionCount + own.genericMemoryCount + own.skillCount + own.exclusiveCount : 0;
  };
  return {
    installed: agents
      .filter(isAgentPresent)
      .sort((a, b) => ownToolLast(a, b) || first(isConnected, a, b) || assets(b) - assets(a)),
    uninstalled: agents
      .filter((agent) => !isAgentPresent(agent))
      .sort((a, b) => first(isLeftoverAgent, a, b)),
  };
}

/** Returns the selection if it is "all" or an installed agent, or else the first installed agent. */
export function resolveSelectedAgentId(installed: AgentInfo[], selection: string): string {
  if (selection === 'all' || installed.some(({ id }) => id === selection)) return selection;
  return installed[0]?.id ?? 'all';
}

const isConnected = ({ connected }: AgentInfo) => connected;

const first = (test: (agent: AgentInfo) => boolean, a: AgentInfo, b: AgentInfo) =>
  Number(test(b)) - Number(test(a));

const ownToolLast = (a: AgentInfo, b: AgentInfo) => first(({ id }) => id !== 'quorindale-cli', a, b);
