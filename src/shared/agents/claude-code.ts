import type { AgentPlaces, AgentProfile } from './agent-record';

export const claudeCode: AgentProfile = {
  name: 'Claude Code',
  mark: { image: 'claude-code', isBlack: false },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Stop / PreCompact / SessionEnd' },
  assetModules: [
    {
      id: 'rules',
      alwaysShowTab: true,
      labelZh: '规则与指令',
      labelEn: 'Rules & Commands',
      shortLabelZh: '规则与指令',
      benefitZh:
        '把 Claude Code 的规则（.claude/rules）与斜杠指令（.claude/commands）同步到 Quorindale，其他 Agent 和远端开发机都能共享复用。',
      benefitEn:
        'Sync Claude Code rules (.claude/rules) and slash commands (.claude/commands) to Quorindale for cross-agent reuse.',
      scannedPathsHint: ['~/.claude/rules', '~/.claude/commands'],
    },
  ],
  sessionIdPrefixes: ['cc-'],
};

export const claudeCodePlaces: AgentPlaces = {
  logFolders: [{ path: '.claude/projects', depth: 2, logs: /\.jsonl$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局记忆',
      project: '全局记忆',
      files: { '.claude/CLAUDE.md': '全局 CLAUDE.md' },
    },
    {
      module: 'memories',
      category: '项目记忆',
      project: '{project}',
      folders: ['memory'],
      depth: 2,
      eachIn: { folder: '.claude/projects' },
      onRemote: {
        eachIn: { folder: '.claude/projects', withLinks: true },
        project: '{short project}',
      },
    },
    {
      module: 'rules',
      category: '项目规则',
      project: 'Claude Code 规则',
      folders: ['.claude/rules'],
      depth: 3,
    },
    {
      module: 'rules',
      category: '斜杠指令',
      project: 'Claude Code 斜杠指令',
      folders: ['.claude/commands'],
      depth: 3,
      hasCommands: true,
    },
  ],
  skillFolders: ['.claude/skills'],
  toolFolders: { home: ['.claude/local'], macApps: [], windows: [] },
  integration: {
    initials: 'C',
    description: '为 Claude Code 安装官方记忆插件，提供跨项目召回、会话捕获与 MCP 工具。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'claude',
    supportsHook: true,
    supportsMcp: true,
    commands: ['claude'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.claude.json', '~/.claude'],
    detectPaths: [],
    hookInspectPaths: ['~/.claude/settings.json', '~/.claude/plugins/installed_plugins.json'],
    mcpInspectPaths: ['~/.claude.json', '~/.claude/plugins/installed_plugins.json'],
    pluginInspectPaths: ['~/.claude/plugins/installed_plugins.json'],
  },
};
