import type { AgentPlaces, AgentProfile } from './agent-record';

export const mosk: AgentProfile = {
  name: 'MOSK / MOSK CN',
  assetOwner: 'MOSK',
  mark: { image: 'mosk', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: { commitHook: 'Stop / PostCompact' },
  assetModules: [
    {
      id: 'rules',
      alwaysShowTab: false,
      benefitZh: '将 MOSK / MOSK CN 规则文件同步到 Quorindale。',
      benefitEn: 'Sync MOSK rules to Quorindale.',
      scannedPathsHint: ['~/.mosk/rules', '~/.mosk-cn/rules'],
    },
  ],
  sessionIdPrefixes: ['mk-', 'mkcn-'],
};

export const moskPlaces: AgentPlaces = {
  logFolders: 'none',
  memories: [
    {
      module: 'memories',
      category: '自动记忆',
      project: 'MOSK 记忆',
      folders: ['.mosk/memory'],
      depth: 2,
    },
    {
      module: 'rules',
      category: '项目规则',
      project: 'MOSK 规则',
      folders: ['.mosk/rules'],
      depth: 2,
    },
    {
      module: 'memories',
      category: '自动记忆',
      project: 'MOSK 记忆',
      agentName: 'MOSK CN',
      folders: ['.mosk-cn/memory'],
      depth: 2,
    },
    {
      module: 'rules',
      category: '项目规则',
      project: 'MOSK 规则',
      agentName: 'MOSK CN',
      folders: ['.mosk-cn/rules'],
      depth: 2,
    },
  ],
  skillFolders: ['.mosk/skills'],
  toolFolders: {
    home: ['.mosk/bin'],
    macApps: [
      '/Applications/Mosk.app/Contents/Resources/app/bin',
      '/Applications/MOSK.app/Contents/Resources/app/bin',
      '/Applications/Mosk CN.app/Contents/Resources/app/bin',
    ],
    windows: [],
  },
  integration: {
    initials: 'Mk',
    description: '为 MOSK / MOSK CN 配置 Quorindale Hook 与 MCP 上下文连接。',
    kind: 'mcp',
    installMode: 'installer',
    installerHarness: 'mosk,mosk-cn',
    supportsHook: true,
    supportsMcp: true,
    commands: ['mosk', 'mosk-cn'],
    binaryPaths: [
      '~/AppData/Local/Programs/Mosk/Mosk.exe',
      '~/AppData/Local/Programs/Mosk CN/Mosk CN.exe',
      '~/AppData/Local/Programs/MOSK/MOSK.exe',
    ],
    appPaths: [
      '/Applications/Mosk.app',
      '/Applications/MOSK.app',
      '/Applications/Mosk CN.app',
      '/Applications/MOSK CN.app',
      '/Applications/MOSK FENNIK.app',
      '/Applications/MOSK FENNIK CN.app',
      '~/Applications/Mosk.app',
      '~/Applications/MOSK.app',
      '~/Applications/Mosk CN.app',
      '~/Applications/MOSK CN.app',
      '~/Applications/MOSK FENNIK CN.app',
    ],
    configPaths: ['~/.mosk/mcp.json', '~/.mosk-cn/mcp.json'],
    detectPaths: ['~/.mosk', '~/.mosk-cn'],
    hookInspectPaths: [
      '~/.mosk/hooks.json',
      '~/.mosk-cn/hooks.json',
      '~/.quorindale/agent-integrations/mosk/integration.json',
      '~/.quorindale/agent-integrations/mosk-cn/integration.json',
    ],
    mcpInspectPaths: [
      '~/.mosk/mcp.json',
      '~/.mosk-cn/mcp.json',
      '~/Library/Application Support/Mosk/User/mcp.json',
      '~/Library/Application Support/Mosk CN/User/mcp.json',
      '~/AppData/Roaming/Mosk/User/mcp.json',
      '~/AppData/Roaming/Mosk CN/User/mcp.json',
    ],
    pluginInspectPaths: [
      '~/.quorindale/agent-integrations/mosk/integration.json',
      '~/.quorindale/agent-integrations/mosk-cn/integration.json',
    ],
  },
};
