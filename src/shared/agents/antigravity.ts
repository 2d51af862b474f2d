import type { AgentPlaces, AgentProfile } from './agent-record';

export const antigravity: AgentProfile = {
  name: 'Antigravity',
  mark: { image: 'antigravity', isBlack: false },
  activityStrategy: 'hook-plugin',
  hooks: { recallHook: 'PreInvocation', commitHook: 'Auto-commit (服务端自动沉淀)' },
  assetModules: [
    {
      id: 'workflows',
      alwaysShowTab: true,
      benefitZh: '将 Antigravity 沉淀的自定义工作流与用户规则同步到 Quorindale，在多台开发机之间无缝复用。',
      benefitEn:
        'Sync Antigravity workflows and user rules to Quorindale so they can be reused across dev machines.',
      scannedPathsHint: ['~/.gemini/config/rules', '~/.gemini/workflows', '~/.agent/workflows'],
    },
  ],
  sessionIdPrefixes: ['ag-'],
};

export const antigravityPlaces: AgentPlaces = {
  logFolders: 'own-scan',
  memories: [
    {
      module: 'memories',
      category: '全局记忆',
      project: 'Antigravity 记忆',
      files: {
        '.gemini/config/GEMINI.md': '全局 GEMINI.md',
        '.gemini/config/AGENTS.md': 'Antigravity AGENTS.md',
        '.gemini/GEMINI.md': 'GEMINI.md',
      },
    },
    {
      module: 'memories',
      category: '自动记忆',
      project: 'Antigravity 记忆',
      folders: ['.gemini/memories'],
      depth: 2,
    },
    {
      module: 'workflows',
      category: '用户规则',
      project: 'Antigravity 规则',
      folders: ['.gemini/config/rules', '.gemini/rules'],
      depth: 2,
    },
    {
      module: 'workflows',
      category: '工作流',
      project: 'Antigravity 工作流',
      folders: [
        '.gemini/workflows',
        '.gemini/config/workflows',
        '.gemini/antigravity/global_workflows',
        '.gemini/antigravity/workflows',
        '.agent/workflows',
      ],
      depth: 2,
    },
  ],
  skillFolders: ['.gemini/config/skills', '.gemini/antigravity/skills'],
  toolFolders: {
    home: [],
    macApps: ['/Applications/Antigravity.app/Contents/Resources/app/bin'],
    windows: ['AppData/Local/agy/bin'],
  },
  integration: {
    initials: 'Ag',
    description:
      '为 Antigravity（反重力）桌面端与 agy CLI 安装官方记忆插件，支持自动召回、会话捕获与 MCP 工具。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'antigravity',
    supportsHook: true,
    supportsMcp: true,
    commands: ['agy'],
    binaryPaths: ['~/AppData/Local/agy/bin/agy.exe'],
    appPaths: ['/Applications/Antigravity.app', '~/Applications/Antigravity.app'],
    configPaths: ['~/.gemini/config/mcp_config.json', '~/.gemini/config'],
    detectPaths: ['~/.gemini/config'],
    hookInspectPaths: [
      '~/.gemini/config/plugins/quorindale-memory/hooks.json',
      '~/.quorindale/agent-integrations/antigravity/integration.json',
    ],
    mcpInspectPaths: [
      '~/.gemini/config/plugins/quorindale-memory/mcp_config.json',
      '~/.gemini/config/mcp_config.json',
    ],
    pluginInspectPaths: [
      '~/.gemini/config/plugins/quorindale-memory/plugin.json',
      '~/.gemini/config/plugins/quorindale-memory/hooks.json',
      '~/.quorindale/agent-integrations/antigravity/integration.json',
    ],
  },
};
