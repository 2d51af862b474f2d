import { AGENTS, type AgentId, placesOf } from '@shared/agents';
import type { AgentIntegration } from '@shared/agents/agent-record';

/** One coding agent: how it is found, and how the product's integration is found in it. */
export interface AgentSpec extends AgentIntegration {
  id: AgentId;
  name: string;
}

/** The coding agents that the product connects, in the order in which they are shown. */
export const QUORINDALE_AGENT_CATALOG: readonly AgentSpec[] = placesOf('integration').map(
  ([id, integration]) => ({ id, name: AGENTS[id].name, ...integration }),
);
