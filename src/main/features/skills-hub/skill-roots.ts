import { agentDisplayName } from '@shared/agent-names';
import { AGENTS, type AgentId, placesOf } from '@shared/agents';

/** A folder below the home directory in which an agent stores skills. */
export interface SkillRoot {
  agentId: string;
  agentName: string;
  rootDir: string;
}

const FOLDERS = new Map(placesOf('skillFolders'));

/** The folder that all agents read. */
const SHARED: SkillRoot = {
  agentId: 'agents',
  agentName: agentDisplayName('agents'),
  rootDir: '.agents/skills',
};

/** Agents that aren't named here follow in the usual order. */
const OTHERS: readonly AgentId[] = [
  'cursor',
  'mosk',
  'mosk-cn',
  'opencode',
  'openclaw',
  'pi',
  'hermes',
  'zcode',
  'kimicode',
  'codebuddy',
  'qoder',
  'copilot',
  ...FOLDERS.keys(),
];

/** When several agents have a skill, the first copy in this order is the primary one. */
export const LOCAL_SKILL_ROOTS = [...rootsOf('antigravity', 'claude-code', 'codex', ...OTHERS), SHARED];
export const REMOTE_SKILL_ROOTS = [
  SHARED,
  ...rootsOf('antigravity', 'codex', 'claude-code', ...OTHERS).filter(
    ({ agentId }) => agentId !== 'hollowmere',
  ),
];

/** How skills are found below a root. */
export const SKILL_WALK = { depth: 4, takes: '^skill\\.md$', skips: '^(\\.system|node_modules|\\.git)$' };

/** Finds what belongs to a skill beside its SKILL.md. */
export const OTHER_FILES_WALK = { depth: 4, takes: '^(?!skill\\.md$)', skips: '^(\\.|node_modules$)' };

function rootsOf(...agentIds: AgentId[]): SkillRoot[] {
  return [...new Set(agentIds)].flatMap((agentId) => {
    const { name, assetOwner = name } = AGENTS[agentId];
    return (FOLDERS.get(agentId) ?? []).map((rootDir) => ({ agentId, agentName: assetOwner, rootDir }));
  });
}
