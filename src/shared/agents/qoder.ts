import type { AgentPlaces, AgentProfile } from './agent-record';

export const qoder: AgentProfile = {
  name: 'Qoder CLI',
  mark: { image: 'qoder', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Stop / PreCompact / SessionEnd' },
  assetModules: [
    {
      id: 'rules',
      alwaysShowTab: false,
      benefitZh: '将 Qoder 规则文件同步到 Quorindale，跨 Agent 复用。',
      benefitEn: 'Sync Qoder rules to Quorindale.',
      scannedPathsHint: ['~/.qoder/rules', '~/.qoder-cn/rules'],
    },
  ],
  sessionIdPrefixes: ['qd-'],
};

export const qoderPlaces: AgentPlaces = {
  logFolders: [
    { path: '.qoder/projects', depth: 2, logs: /\.jsonl$/i, skippedFolder: 'subagents' },
    { path: '.qoder-cn/projects', depth: 2, logs: /\.jsonl$/i, skippedFolder: 'subagents' },
  ],
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.qoder/AGENTS.md': 'Qoder AGENTS.md', '.qoder-cn/AGENTS.md': 'Qoder CN AGENTS.md' },
    },
    {
      module: 'rules',
      category: '项目规则',
      project: 'Qoder 规则',
      folders: ['.qoder/rules', '.qoder-cn/rules'],
      depth: 2,
    },
  ],
  skillFolders: ['.qoder/skills', '.qoder-cn/skills'],
  toolFolders: {
    home: ['.qoder/bin', '.qoder/bin/qodercli', '.qoder-cn/bin', '.qoder-cn/bin/qoderclicn'],
    macApps: [],
    windows: ['.qoder/bin/qodercli'],
  },
  integration: {
    initials: 'Qd',
    description: '为 Qoder CLI（支持 qodercli 与国内版 qoderclicn）安装官方记忆插件，支持召回、捕获与 MCP。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'qoder',
    supportsHook: true,
    supportsMcp: true,
    commands: ['qodercli', 'qoderclicn'],
    binaryPaths: ['~/.qoder/bin/qodercli/qodercli.exe'],
    appPaths: [],
    configPaths: ['~/.qoder/settings.json', '~/.qoder-cn/settings.json', '~/.qoder'],
    detectPaths: [],
    hookInspectPaths: [
      '~/.qoder/plugins/installed_plugins_v2.json',
      '~/.qoder-cn/plugins/installed_plugins_v2.json',
      '~/.qoder/settings.json',
      '~/.qoder-cn/settings.json',
      '~/.quorindale/agent-integrations/qoder/integration.json',
    ],
    mcpInspectPaths: [
      '~/.qoder/plugins/installed_plugins_v2.json',
      '~/.qoder-cn/plugins/installed_plugins_v2.json',
      '~/.quorindale/agent-integrations/qoder/integration.json',
    ],
    pluginInspectPaths: [
      '~/.qoder/plugins/installed_plugins_v2.json',
      '~/.qoder-cn/plugins/installed_plugins_v2.json',
      '~/.quorindale/agent-integrations/qoder/integration.json',
    ],
  },
};
