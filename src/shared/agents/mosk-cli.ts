import type { AgentPlaces, AgentProfile } from './agent-record';

export const moskCli: AgentProfile = {
  name: 'MoskCode CLI 2.0',
  mark: { image: 'mosk', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: 'usual',
  assetModules: 'none',
  sessionIdPrefixes: ['cx-', 'mk-', 'mkcn-'],
};

export const moskCliPlaces: AgentPlaces = {
  logFolders: [{ path: '.mosk/cli/sessions', depth: 4, logs: /\.jsonl$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.mosk/cli/AGENTS.md': 'MoskCode 全局规则' },
      isOnlyRemote: true,
    },
    {
      module: 'memories',
      category: '自动记忆',
      project: 'MoskCode CLI 记忆',
      folders: ['.mosk/cli/memories'],
      depth: 2,
      onRemote: { project: 'MoskCode 记忆' },
    },
  ],
  skillFolders: 'none',
  toolFolders: 'none',
  integration: {
    initials: 'Mc',
    description: '使用 Codex 兼容插件为 MoskCode CLI 2.0 提供记忆召回、会话捕获与 MCP。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'mosk-cli',
    supportsHook: true,
    supportsMcp: true,
    commands: ['mosk-cli', 'moskcli', 'moskx'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.mosk/moskcli.toml'],
    detectPaths: [],
    hookInspectPaths: ['~/.mosk/plugins/cache/quorindale', '~/.mosk/moskcli.toml'],
    mcpInspectPaths: ['~/.mosk/plugins/cache/quorindale', '~/.mosk/moskcli.toml'],
    pluginInspectPaths: ['~/.mosk/plugins/cache/quorindale', '~/.mosk/moskcli.toml'],
  },
};
