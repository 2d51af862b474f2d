import type { AgentPlaces, AgentProfile } from './agent-record';

export const hermes: AgentProfile = {
  name: 'Hermes Agent',
  mark: { image: 'hermes', isBlack: true },
  activityStrategy: 'in-process-plugin',
  hooks: {
    sessionStartHook: 'session_start',
    recallHook: 'prefetch',
    captureHook: 'sync_turn',
    commitHook: 'session_end / pre_compact',
  },
  assetModules: [
    {
      id: 'soul',
      alwaysShowTab: false,
      benefitZh: '将 Hermes Agent 人设设定（SOUL.md）同步到 Quorindale。',
      benefitEn: 'Sync Hermes Agent persona (SOUL.md) to Quorindale.',
      scannedPathsHint: ['~/.hermes/SOUL.md'],
    },
  ],
  sessionIdPrefixes: ['', 'hermes-'],
};

export const hermesPlaces: AgentPlaces = {
  logFolders: [{ path: '.hermes/sessions', depth: 2, logs: /\.jsonl$/i }],
  memories: [
    {
      module: 'soul',
      category: '人设核心',
      project: '人设设定',
      files: { '.hermes/SOUL.md': 'Hermes SOUL.md' },
    },
    {
      module: 'memories',
      category: '自动记忆',
      project: 'Hermes 记忆',
      folders: ['.hermes/memories'],
      depth: 2,
    },
  ],
  skillFolders: ['.hermes/skills'],
  toolFolders: { home: ['.hermes/bin'], macApps: [], windows: [] },
  integration: {
    initials: 'Hm',
    description: 'Hermes Agent 官方目录插件，支持自动记忆召回、会话采集与 HTTP MCP 工具。',
    kind: 'plugin',
    installMode: 'manual',
    manualCommand: 'hermes plugins install quorindale --enable && hermes memory setup quorindale',
    supportsHook: true,
    supportsMcp: true,
    commands: ['hermes'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.hermes/config.yaml', '~/.hermes'],
    detectPaths: [],
    hookInspectPaths: ['~/.hermes/config.yaml', '~/.hermes/plugins/quorindale'],
    mcpInspectPaths: ['~/.hermes/config.yaml', '~/.hermes/.env'],
    pluginInspectPaths: ['~/.hermes/config.yaml', '~/.hermes/plugins/quorindale'],
  },
};
