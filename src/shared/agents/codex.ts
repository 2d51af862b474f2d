import type { AgentPlaces, AgentProfile } from './agent-record';

export const codex: AgentProfile = {
  name: 'Codex',
  mark: { image: 'codex', isBlack: false },
  activityStrategy: 'hook-plugin',
  hooks: 'usual',
  assetModules: [
    {
      id: 'instructions',
      alwaysShowTab: true,
      benefitZh:
        '将 Codex 的工程指令（AGENTS.md）与自定义 Prompt 同步到 Quorindale，换机器或切换 Agent 时也能复用工程约束。',
      benefitEn:
        'Sync Codex engineering instructions (AGENTS.md) and custom prompts to Quorindale so every Agent shares the same rules.',
      scannedPathsHint: ['~/.codex/AGENTS.md', '~/.codex/instructions.md', '~/.codex/prompts'],
    },
  ],
  sessionIdPrefixes: ['cx-', 'codex-'],
};

export const codexPlaces: AgentPlaces = {
  // Codex packs logs that are a week old.
  logFolders: [{ path: '.codex/sessions', depth: 4, logs: /\.jsonl(\.zst)?$/i }],
  memories: [
    {
      module: 'instructions',
      category: '全局指令',
      project: 'Codex 工程指令',
      files: { '.codex/AGENTS.md': '全局 AGENTS.md', '.codex/instructions.md': 'Codex 全局指令' },
    },
    {
      module: 'memories',
      category: '自动记忆',
      project: 'Codex 自动记忆',
      folders: ['.codex/memories'],
      depth: 2,
    },
    {
      module: 'instructions',
      category: '指令模板',
      project: 'Codex Prompts',
      folders: ['.codex/prompts'],
      depth: 3,
    },
    {
      module: 'instructions',
      category: '工程规则',
      project: 'Codex 规则',
      folders: ['.codex/rules'],
      depth: 2,
    },
  ],
  skillFolders: ['.codex/skills'],
  toolFolders: { home: [], macApps: ['/Applications/Codex.app/Contents/Resources'], windows: [] },
  integration: {
    initials: 'Cx',
    description: '为 Codex CLI 与 Codex App 安装官方记忆插件，支持输入前召回与会话后 Commit。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'codex',
    supportsHook: true,
    supportsMcp: true,
    commands: ['codex'],
    binaryPaths: [],
    appPaths: ['/Applications/Codex.app', '~/Applications/Codex.app'],
    configPaths: ['~/.codex/config.toml', '~/.codex'],
    detectPaths: [],
    hookInspectPaths: ['~/.codex/hooks.json', '~/.codex/config.toml'],
    mcpInspectPaths: ['~/.codex/config.toml', '~/.codex/plugins/cache/quorindale', '~/.codex/plugins'],
    pluginInspectPaths: ['~/.codex/plugins/cache/quorindale', '~/.codex/plugins', '~/.codex/config.toml'],
  },
};
