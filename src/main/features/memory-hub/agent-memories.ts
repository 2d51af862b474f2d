import { basename, dirname } from 'node:path';
import { formatSlashCommandLabel, type MemorySource } from './memory-source';

type Row = Omit<MemorySource, 'agentId' | 'agentName'>;

const TEXTS = '\\.(md|mdc|txt)$';
const HIDDEN = '^(node_modules$|\\.(?!(claude|cursor)$))';

const CLAUDE_PROJECTS = '.claude/projects';
const INSTANCES = { eachIn: { folder: '.kx-hollowmere/data', first: 12 } };
const ofInstance = (instance: string) => `Hollowmere · ${instance}`;

/**
 * The memory and instruction files that coding agents store in a home directory. The signatures are
 * `file(path, module, category, project, label)` and `folder(path, depth, limit, module, category, project)`.
 */
export const AGENT_MEMORIES: readonly MemorySource[] = [
  ...sourcesOf('claude-code', 'Claude Code', [
    file('.claude/CLAUDE.md', 'memories', '全局记忆', '全局记忆', '全局 CLAUDE.md'),
    folder('memory', 2, 20, 'memories', '项目记忆', projectOfFolder, {
      eachIn: { folder: CLAUDE_PROJECTS, first: 40 },
      onRemote: {
        eachIn: { folder: CLAUDE_PROJECTS, withLinks: true },
        limit: undefined,
        project: shortProjectOfFolder,
      },
    }),
    folder('.claude/rules', 3, 40, 'rules', '项目规则', 'Claude Code 规则'),
    folder('.claude/commands', 3, 40, 'rules', '斜杠指令', 'Claude Code 斜杠指令', {
      label: formatSlashCommandLabel,
    }),
  ]),
  ...sourcesOf('codex', 'Codex', [
    file('.codex/AGENTS.md', 'instructions', '全局指令', 'Codex 工程指令', '全局 AGENTS.md'),
    file('.codex/instructions.md', 'instructions', '全局指令', 'Codex 工程指令', 'Codex 全局指令'),
    folder('.codex/memories', 2, 30, 'memories', '自动记忆', 'Codex 自动记忆'),
    folder('.codex/prompts', 3, 40, 'instructions', '指令模板', 'Codex Prompts'),
    folder('.codex/rules', 2, 30, 'instructions', '工程规则', 'Codex 规则'),
  ]),
  ...sourcesOf('hollowmere', 'Quorindale Hollowmere', [
    {
      ...file('SOUL.md', 'soul', '人设核心', ofInstance, (path) => `SOUL.md (${basename(dirname(path))})`),
      ...INSTANCES,
    },
    folder('preferences', 3, 30, 'soul', '长期偏好', ofInstance, {
      ...INSTANCES,
      paths: ['preferences', 'memories/preferences'],
    }),
    folder('playbooks', 3, 30, 'playbooks', '协作手册', ofInstance, INSTANCES),
    folder('memories', 3, 30, 'memories', '实例记忆', ofInstance, {
      ...INSTANCES,
      walk: { depth: 3, takes: TEXTS, skips: `^preferences$|${HIDDEN}` },
    }),
    folder('.kx-hollowmere/playbooks', 3, 30, 'playbooks', '协作手册', 'Hollowmere 协作手册'),
  ]),
  ...sourcesOf('openclaw', 'OpenClaw', [
    file('.openclaw/MEMORY.md', 'memories', '全局记忆', '全局记忆', 'OpenClaw MEMORY.md'),
    file('.openclaw/SOUL.md', 'soul', '人设核心', '人设设定', 'OpenClaw SOUL.md'),
  ]),
  ...sourcesOf('opencode', 'OpenCode', [
    file('.config/opencode/AGENTS.md', 'memories', '全局规则', '全局规则', 'OpenCode AGENTS.md'),
  ]),
  ...sourcesOf('pi', 'pi Coding Agent', [
    file('.pi/agent/AGENTS.md', 'memories', '全局规则', '全局规则', 'pi AGENTS.md'),
  ]),
  ...sourcesOf('cursor', 'Cursor', [
    folder('.cursor/rules', 2, 25, 'rules', '项目规则', 'Cursor 规则', {
      onRemote: { limit: 40, scope: 'project' },
    }),
  ]),
  ...sourcesOf('mosk', 'MOSK', [
    folder('.mosk/memory', 2, 20, 'memories', '自动记忆', 'MOSK 记忆'),
    folder('.mosk/rules', 2, 20, 'rules', '项目规则', 'MOSK 规则'),
  ]),
  ...sourcesOf('mosk', 'MOSK CN', [
    folder('.mosk-cn/memory', 2, 20, 'memories', '自动记忆', 'MOSK 记忆'),
    folder('.mosk-cn/rules', 2, 20, 'rules', '项目规则', 'MOSK 规则'),
  ]),
  ...sourcesOf('mosk-cli', 'MoskCode CLI 2.0', [
    {
      ...file('.mosk/cli/AGENTS.md', 'memories', '全局规则', '全局规则', 'MoskCode 全局规则'),
      isOnlyRemote: true,
    },
    folder('.mosk/cli/memories', 2, 25, 'memories', '自动记忆', 'MoskCode CLI 记忆', {
      onRemote: { limit: 40, project: 'MoskCode 记忆' },
    }),
  ]),
  ...sourcesOf('hermes', 'Hermes Agent', [
    file('.hermes/SOUL.md', 'soul', '人设核心', '人设设定', 'Hermes SOUL.md'),
    folder('.hermes/memories', 2, 20, 'memories', '自动记忆', 'Hermes 记忆', { onRemote: { limit: 40 } }),
  ]),
  ...sourcesOf('zcode', 'ZCode', [
    file('.zcode/cli/AGENTS.md', 'memories', '全局规则', '全局规则', 'ZCode AGENTS.md'),
  ]),
  ...sourcesOf('kimicode', 'Kimi Code', [
    file('.kimi-code/AGENTS.md', 'memories', '全局指令', '全局规则', 'Kimi Code 全局指令'),
  ]),
  ...sourcesOf('codebuddy', 'CodeBuddy', [
    file('.codebuddy/AGENTS.md', 'memories', '全局规则', '全局规则', 'CodeBuddy AGENTS.md'),
    file('.codebuddy/CLAUDE.md', 'memories', '全局规则', '全局规则', 'CodeBuddy CLAUDE.md'),
  ]),
  ...sourcesOf('antigravity', 'Antigravity', [
    file('.gemini/config/GEMINI.md', 'memories', '全局记忆', 'Antigravity 记忆', '全局 GEMINI.md'),
    file('.gemini/config/AGENTS.md', 'memories', '全局记忆', 'Antigravity 记忆', 'Antigravity AGENTS.md'),
    file('.gemini/GEMINI.md', 'memories', '全局记忆', 'Antigravity 记忆', 'GEMINI.md'),
    folder('.gemini/memories', 2, 30, 'memories', '自动记忆', 'Antigravity 记忆'),
    folder('.gemini/config/rules', 2, 30, 'workflows', '用户规则', 'Antigravity 规则'),
    folder('.gemini/rules', 2, 30, 'workflows', '用户规则', 'Antigravity 规则'),
    folder('.gemini/workflows', 2, 30, 'workflows', '工作流', 'Antigravity 工作流'),
    folder('.gemini/config/workflows', 2, 30, 'workflows', '工作流', 'Antigravity 工作流'),
    folder('.gemini/antigravity/global_workflows', 2, 30, 'workflows', '工作流', 'Antigravity 工作流'),
    folder('.gemini/antigravity/workflows', 2, 30, 'workflows', '工作流', 'Antigravity 工作流'),
    folder('.agent/workflows', 2, 30, 'workflows', '工作流', 'Antigravity 工作流'),
  ]),
  ...sourcesOf('qoder', 'Qoder CLI', [
    file('.qoder/AGENTS.md', 'memories', '全局规则', '全局规则', 'Qoder AGENTS.md'),
    file('.qoder-cn/AGENTS.md', 'memories', '全局规则', '全局规则', 'Qoder CN AGENTS.md'),
    folder('.qoder/rules', 2, 20, 'rules', '项目规则', 'Qoder 规则'),
    folder('.qoder-cn/rules', 2, 20, 'rules', '项目规则', 'Qoder 规则'),
  ]),
  ...sourcesOf('copilot', 'GitHub Copilot', [
    file('.copilot/copilot-instructions.md', 'instructions', '全局指令', 'Copilot 指令', 'Copilot 全局指令'),
    folder('.copilot/instructions', 2, 20, 'instructions', '工程指令', 'Copilot 指令'),
  ]),
  ...sourcesOf('quorindale-cli', 'Quorindale', [
    folder('.quorindale/memories', 2, 25, 'memories', '自动记忆', '本机 Quorindale 记忆', {
      onRemote: { limit: 40, project: '远端 Quorindale 记忆' },
    }),
  ]),
];

function sourcesOf(agentId: string, agentName: string, rows: Row[]): MemorySource[] {
  return rows.map((row) => ({ agentId, agentName, ...row }));
}

function file(
  path: string,
  assetModule: Row['assetModule'],
  categoryLabel: string,
  project: Row['project'],
  label: Row['label'],
): Row {
  return { paths: [path], assetModule, categoryLabel, project, label, scope: 'global' };
}

function folder(
  path: string,
  depth: number,
  limit: number,
  assetModule: Row['assetModule'],
  categoryLabel: string,
  project: Row['project'],
  more?: Partial<Row>,
): Row {
  return {
    paths: [path],
    walk: { depth, takes: TEXTS, skips: HIDDEN },
    limit,
    assetModule,
    categoryLabel,
    project,
    label: (filePath) => basename(filePath),
    // Agents write their memories themselves, people the rest.
    scope: assetModule === 'memories' ? 'auto' : 'global',
    ...more,
  };
}

/** The folder is named after the project's path, with "-" for every separator and for a drive's colon. */
function projectOfFolder(folder: string): string {
  return folder.replace(/^-|^([a-z])--/i, (_, drive) => (drive ? `${drive}:/` : '')).replaceAll('-', '/');
}

function shortProjectOfFolder(folder: string): string {
  const path = projectOfFolder(folder).replace(/^\/+|\/+$/g, '');
  return path.slice(-36) || folder;
}
