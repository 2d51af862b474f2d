import type { AgentPlaces, AgentProfile } from './agent-record';

export const codebuddy: AgentProfile = {
  name: 'CodeBuddy',
  mark: { image: 'codebuddy', isBlack: false },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Stop / PreCompact / SessionEnd' },
  assetModules: 'none',
  sessionIdPrefixes: ['cb-'],
};

export const codebuddyPlaces: AgentPlaces = {
  logFolders: [{ path: '.codebuddy/projects', depth: 3, logs: /\.jsonl$/i, skippedFolder: 'subagents' }],
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.codebuddy/AGENTS.md': 'CodeBuddy AGENTS.md', '.codebuddy/CLAUDE.md': 'CodeBuddy CLAUDE.md' },
    },
  ],
  skillFolders: ['.codebuddy/skills'],
  toolFolders: {
    home: [],
    macApps: [
      '/Applications/CodeBuddy.app/Contents/Resources/app/bin',
      '/Applications/CodeBuddy CN.app/Contents/Resources/app/bin',
    ],
    windows: [],
  },
  integration: {
    initials: 'Cb',
    description: '安装 CodeBuddy Quorindale 记忆插件，实现跨会话上下文共享。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'codebuddy',
    supportsHook: true,
    supportsMcp: true,
    commands: ['codebuddy'],
    binaryPaths: [],
    appPaths: [
      '/Applications/CodeBuddy.app',
      '/Applications/CodeBuddy CN.app',
      '~/Applications/CodeBuddy.app',
      '~/Applications/CodeBuddy CN.app',
    ],
    configPaths: ['~/.codebuddy'],
    detectPaths: ['~/.codebuddy'],
    hookInspectPaths: [
      '~/.codebuddy/hooks.json',
      '~/.codebuddy/plugins',
      '~/.quorindale/agent-integrations/codebuddy/integration.json',
    ],
    mcpInspectPaths: [
      '~/.codebuddy/mcp.json',
      '~/.codebuddy/settings.json',
      '~/.quorindale/agent-integrations/codebuddy/integration.json',
    ],
    pluginInspectPaths: [
      '~/.codebuddy/plugins',
      '~/.codebuddy/mcp.json',
      '~/.quorindale/agent-integrations/codebuddy/marketplace/quorindale-memory/.codebuddy-plugin/plugin.json',
      '~/.quorindale/agent-integrations/codebuddy/integration.json',
    ],
  },
};
