import type { AgentPlaces, AgentProfile } from './agent-record';

export const copilot: AgentProfile = {
  name: 'GitHub Copilot',
  mark: { image: 'copilot', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: {
    sessionStartHook: 'sessionStart',
    recallHook: 'userPromptSubmitted',
    captureHook: 'agentStop',
    commitHook: 'agentStop / preCompact / sessionEnd',
  },
  assetModules: [
    {
      id: 'instructions',
      alwaysShowTab: false,
      benefitZh: '将 GitHub Copilot 自定义指令同步到 Quorindale，跨 Agent 共享项目约定。',
      benefitEn: 'Sync GitHub Copilot custom instructions to Quorindale for cross-tool reuse.',
      scannedPathsHint: ['~/.copilot/copilot-instructions.md', '~/.copilot/instructions'],
    },
  ],
  sessionIdPrefixes: ['cp-'],
};

export const copilotPlaces: AgentPlaces = {
  logFolders: [{ path: '.copilot/session-state', depth: 2, logs: /\/events\.jsonl$/i }],
  memories: [
    {
      module: 'instructions',
      category: '全局指令',
      project: 'Copilot 指令',
      files: { '.copilot/copilot-instructions.md': 'Copilot 全局指令' },
    },
    {
      module: 'instructions',
      category: '工程指令',
      project: 'Copilot 指令',
      folders: ['.copilot/instructions'],
      depth: 2,
    },
  ],
  skillFolders: ['.copilot/skills'],
  toolFolders: 'none',
  integration: {
    initials: 'Cp',
    description: '为 GitHub Copilot CLI 安装官方 Hook、MCP 与 Skill 记忆插件，提供跨会话上下文召回。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'copilot',
    supportsHook: true,
    supportsMcp: true,
    commands: [],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.copilot/mcp-config.json', '~/.copilot'],
    detectPaths: ['~/.copilot'],
    hookInspectPaths: [
      '~/.copilot/hooks/quorindale-copilot.json',
      '~/.quorindale/agent-integrations/copilot/integration.json',
    ],
    mcpInspectPaths: [
      '~/.copilot/mcp-config.json',
      '~/.quorindale/agent-integrations/copilot/integration.json',
    ],
    pluginInspectPaths: [
      '~/.copilot/hooks/quorindale-copilot.json',
      '~/.quorindale/agent-integrations/copilot/integration.json',
    ],
  },
};
