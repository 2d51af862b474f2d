import { AGENTS, isKnownAgent } from './agents';
import type { ActivityStrategyId } from './agents/agent-record';

export function resolveActivityStrategyId(agentId: string): ActivityStrategyId {
  return isKnownAgent(agentId) ? AGENTS[agentId].activityStrategy : 'hook-plugin';
}
