import type { AgentInfo } from '@shared/agents';
import type { BatchSnapshot } from '@shared/batch';
import type { LocalMemoryItem, LocalSkillItem } from '@shared/local-assets';

/** The agents of the active machine, with their memories and skills. */
export interface AgentHubState {
  agents: AgentInfo[];
  memories: LocalMemoryItem[];
  skills: LocalSkillItem[];
  /** Why a list can't be read from the machine now. It then holds what was read before. */
  listFailures: Partial<Record<'agents' | 'memories' | 'skills', string>>;
  loadingAgents: boolean;
  loadingMemories: boolean;
  loadingSkills: boolean;
  agentBatch: BatchSnapshot | null;
  memoryBatch: BatchSnapshot | null;
  skillBatch: BatchSnapshot | null;
}

export const createAgentHubState = (): AgentHubState => ({
  agents: [],
  memories: [],
  skills: [],
  listFailures: {},
  loadingAgents: false,
  loadingMemories: false,
  loadingSkills: false,
  agentBatch: null,
  memoryBatch: null,
  skillBatch: null,
});
