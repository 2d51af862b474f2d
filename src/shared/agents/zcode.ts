import type { AgentPlaces, AgentProfile } from './agent-record';

export const zcode: AgentProfile = {
  name: 'ZCode',
  mark: { image: 'zcode', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Auto-commit (服务端自动沉淀)' },
  assetModules: 'none',
  sessionIdPrefixes: ['zc-'],
};

export const zcodePlaces: AgentPlaces = {
  logFolders: [{ path: '.zcode/cli/rollout', depth: 2, logs: /\/model-io-[^/]*\.jsonl$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.zcode/cli/AGENTS.md': 'ZCode AGENTS.md' },
    },
  ],
  skillFolders: ['.zcode/skills', '.zcode/cli/skills'],
  toolFolders: { home: ['.zcode/bin'], macApps: [], windows: [] },
  integration: {
    initials: 'Zc',
    description: '通过 ZCode 插件、Hook 与 MCP 接入 Quorindale 跨会话记忆能力。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'zcode',
    supportsHook: true,
    supportsMcp: true,
    commands: ['zcode'],
    binaryPaths: [],
    appPaths: ['/Applications/ZCode.app', '~/Applications/ZCode.app'],
    configPaths: ['~/.zcode/cli/config.json', '~/.zcode'],
    detectPaths: ['~/.zcode'],
    hookInspectPaths: [
      '~/.zcode/hooks.json',
      '~/.zcode/cli/config.json',
      '~/.quorindale/agent-integrations/zcode/integration.json',
    ],
    mcpInspectPaths: ['~/.zcode/mcp.json', '~/.zcode/cli/config.json', '~/.agents/mcp.json'],
    pluginInspectPaths: [
      '~/.quorindale/agent-integrations/zcode/integration.json',
      '~/.zcode/hooks.json',
      '~/.zcode/cli/config.json',
    ],
  },
};
