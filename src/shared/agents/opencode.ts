import type { AgentPlaces, AgentProfile } from './agent-record';

export const opencode: AgentProfile = {
  name: 'OpenCode',
  mark: { image: 'opencode', isBlack: true },
  activityStrategy: 'in-process-plugin',
  hooks: {
    sessionStartHook: 'session.created',
    recallHook: 'session.prompt',
    captureHook: 'session.execution.succeeded',
    commitHook: 'session.execution.succeeded',
  },
  assetModules: 'none',
  sessionIdPrefixes: ['oc-'],
};

export const opencodePlaces: AgentPlaces = {
  logFolders: 'own-scan',
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.config/opencode/AGENTS.md': 'OpenCode AGENTS.md' },
    },
  ],
  skillFolders: ['.config/opencode/skills', '.opencode/skills'],
  toolFolders: { home: ['.opencode/bin', '.cache/opencode/bin'], macApps: [], windows: ['.opencode/bin'] },
  integration: {
    initials: 'Op',
    description: '安装统一 OpenCode 插件，支持仓库上下文检索、记忆工具与会话同步。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'opencode',
    supportsHook: true,
    supportsMcp: true,
    commands: ['opencode'],
    binaryPaths: ['~/.opencode/bin/opencode', '~/.cache/opencode/bin/opencode'],
    appPaths: [],
    configPaths: ['~/.config/opencode/opencode.json', '~/.config/opencode'],
    detectPaths: [],
    hookInspectPaths: [
      '~/.config/opencode/plugins/quorindale.js',
      '~/.config/opencode/plugins/quorindale',
      '~/.config/opencode/quorindale-config.json',
    ],
    mcpInspectPaths: [
      '~/.config/opencode/opencode.json',
      '~/.config/opencode/opencode.jsonc',
      '~/.config/opencode/quorindale-config.json',
    ],
    pluginInspectPaths: [
      '~/.config/opencode/plugins/quorindale.js',
      '~/.config/opencode/plugins/quorindale',
      '~/.config/opencode/opencode.json',
      '~/.config/opencode/opencode.jsonc',
    ],
  },
};
