import type { AgentPlaces, AgentProfile } from './agent-record';

export const cursor: AgentProfile = {
  name: 'Cursor',
  mark: { image: 'cursor', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: {
    sessionStartHook: 'sessionStart',
    recallHook: 'beforeSubmitPrompt',
    captureHook: 'stop',
    commitHook: 'stop / preCompact / sessionEnd',
  },
  assetModules: [
    {
      id: 'rules',
      alwaysShowTab: false,
      benefitZh: '将 Cursor 规则（.cursor/rules）同步到 Quorindale，供其他 Agent 共享复用。',
      benefitEn: 'Sync Cursor rules (.cursor/rules) to Quorindale so other coding agents can apply them.',
      scannedPathsHint: ['~/.cursor/rules'],
    },
  ],
  sessionIdPrefixes: ['cu-'],
};

export const cursorPlaces: AgentPlaces = {
  logFolders: [{ path: '.cursor/projects', depth: 3, logs: /\.jsonl$/i }],
  memories: [
    {
      module: 'rules',
      category: '项目规则',
      project: 'Cursor 规则',
      folders: ['.cursor/rules'],
      depth: 2,
      onRemote: { scope: 'project' },
    },
  ],
  skillFolders: ['.cursor/skills'],
  toolFolders: { home: [], macApps: ['/Applications/Cursor.app/Contents/Resources/app/bin'], windows: [] },
  integration: {
    initials: 'Cu',
    description: '通过官方 Plugin、Hook、MCP 与 Rule 接入 Cursor，自动沉淀项目经验。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'cursor',
    supportsHook: true,
    supportsMcp: true,
    commands: ['cursor', 'cursor-agent'],
    binaryPaths: [
      '/usr/bin/cursor',
      '/opt/cursor/cursor',
      '/usr/share/cursor/cursor',
      '~/AppData/Local/Programs/cursor/Cursor.exe',
      '~/AppData/Local/Programs/Cursor/Cursor.exe',
    ],
    appPaths: ['/Applications/Cursor.app', '~/Applications/Cursor.app'],
    configPaths: ['~/.cursor/mcp.json', '~/.cursor'],
    detectPaths: ['~/.cursor'],
    hookInspectPaths: ['~/.cursor/hooks.json', '~/.quorindale/agent-integrations/cursor/integration.json'],
    mcpInspectPaths: [
      '~/.cursor/mcp.json',
      '~/.cursor/mcp/mcp.json',
      '~/Library/Application Support/Cursor/User/mcp.json',
    ],
    pluginInspectPaths: ['~/.quorindale/agent-integrations/cursor/integration.json'],
  },
};
