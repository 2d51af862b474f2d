import { AGENTS } from './agents';

/** Includes "agents", the skills folder that all agents share. */
export const KNOWN_AGENT_DISPLAY_NAMES: Readonly<Record<string, string>> = {
  agents: '共享 Agents',
  ...Object.fromEntries(Object.entries(AGENTS).map(([agentId, { name }]) => [agentId, name])),
};

/** Returns the name that came with a record, else the known one, else the id. */
export function agentDisplayName(agentId: string, ownName?: string): string {
  return (
    ownName?.trim() ||
    (Object.hasOwn(KNOWN_AGENT_DISPLAY_NAMES, agentId) && KNOWN_AGENT_DISPLAY_NAMES[agentId]) ||
    agentId
  );
}
