/** A folder below the home directory in which an agent stores skills. */
export interface SkillRoot {
  agentId: string;
  agentName: string;
  rootDir: string;
}

const root = (agentId: string, agentName: string, rootDir: string): SkillRoot => ({
  agentId,
  agentName,
  rootDir,
});

const ANTIGRAVITY = [
  root('antigravity', 'Antigravity', '.gemini/config/skills'),
  root('antigravity', 'Antigravity', '.gemini/antigravity/skills'),
];
const CLAUDE = root('claude-code', 'Claude Code', '.claude/skills');
const CODEX = root('codex', 'Codex', '.codex/skills');
const OTHERS = [
  root('cursor', 'Cursor', '.cursor/skills'),
  root('mosk', 'MOSK', '.mosk/skills'),
  root('mosk-cn', 'MOSK CN', '.mosk-cn/skills'),
  root('opencode', 'OpenCode', '.config/opencode/skills'),
  root('opencode', 'OpenCode', '.opencode/skills'),
  root('openclaw', 'OpenClaw', '.openclaw/skills'),
  root('pi', 'pi Coding Agent', '.pi/agent/skills'),
  root('hermes', 'Hermes Agent', '.hermes/skills'),
  root('zcode', 'ZCode', '.zcode/skills'),
  root('zcode', 'ZCode', '.zcode/cli/skills'),
  root('kimicode', 'Kimi Code', '.kimi-code/skills'),
  root('codebuddy', 'CodeBuddy', '.codebuddy/skills'),
  root('qoder', 'Qoder CLI', '.qoder/skills'),
  root('qoder', 'Qoder CLI', '.qoder-cn/skills'),
  root('copilot', 'GitHub Copilot', '.copilot/skills'),
];
const HOLLOWMERE = root('hollowmere', 'Quorindale Hollowmere', '.kx-hollowmere/skills');
/** The folder that all agents read. */
const SHARED = root('agents', '共享 Agents', '.agents/skills');

/** When several agents have a skill, the first copy in this order is the primary one. */
export const LOCAL_SKILL_ROOTS = [...ANTIGRAVITY, CLAUDE, CODEX, ...OTHERS, HOLLOWMERE, SHARED];
export const REMOTE_SKILL_ROOTS = [SHARED, ...ANTIGRAVITY, CODEX, CLAUDE, ...OTHERS];

/** How skills are found below a root. */
export const SKILL_WALK = { depth: 4, takes: '^skill\\.md$', skips: '^(\\.system|node_modules|\\.git)$' };
