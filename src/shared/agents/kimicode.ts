import type { AgentPlaces, AgentProfile } from './agent-record';

export const kimicode: AgentProfile = {
  name: 'Kimi Code',
  mark: { image: 'kimicode', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Stop / PreCompact / SessionEnd / Interrupt' },
  assetModules: 'none',
  sessionIdPrefixes: ['kc-'],
};

export const kimicodePlaces: AgentPlaces = {
  logFolders: [{ path: '.kimi-code/sessions', depth: 4, logs: /\/agents\/main\/wire\.jsonl$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局指令',
      project: '全局规则',
      files: { '.kimi-code/AGENTS.md': 'Kimi Code 全局指令' },
    },
  ],
  skillFolders: ['.kimi-code/skills'],
  toolFolders: 'none',
  integration: {
    initials: 'Km',
    description: '通过原生插件、Hook 与 MCP 为 Kimi Code 提供记忆召回和会话捕获。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'kimicode',
    supportsHook: true,
    supportsMcp: true,
    commands: ['kimi'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.kimi-code'],
    detectPaths: ['~/.kimi-code'],
    hookInspectPaths: [
      '~/.kimi-code/plugins/installed.json',
      '~/.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json',
      '~/.quorindale/agent-integrations/kimicode/integration.json',
    ],
    mcpInspectPaths: [
      '~/.kimi-code/plugins/installed.json',
      '~/.quorindale/agent-integrations/kimicode/integration.json',
    ],
    pluginInspectPaths: [
      '~/.kimi-code/plugins/installed.json',
      '~/.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json',
      '~/.quorindale/agent-integrations/kimicode/integration.json',
    ],
  },
};
