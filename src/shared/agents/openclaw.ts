import type { AgentPlaces, AgentProfile } from './agent-record';

export const openclaw: AgentProfile = {
  name: 'OpenClaw',
  mark: { image: 'openclaw', isBlack: false },
  activityStrategy: 'in-process-plugin',
  hooks: {
    sessionStartHook: 'bootstrap',
    recallHook: 'assemble',
    captureHook: 'afterTurn',
    commitHook: 'compact / session_end',
  },
  assetModules: [
    {
      id: 'soul',
      alwaysShowTab: false,
      benefitZh: '将 OpenClaw 人设设定（SOUL.md）同步到 Quorindale。',
      benefitEn: 'Sync OpenClaw persona (SOUL.md) to Quorindale.',
      scannedPathsHint: ['~/.openclaw/SOUL.md'],
    },
  ],
  sessionIdPrefixes: [''],
};

export const openclawPlaces: AgentPlaces = {
  // After `/new`, the log of the earlier session is renamed.
  logFolders: [{ path: '.openclaw/agents', depth: 3, logs: /\.jsonl(\.reset\.[^/]+)?$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局记忆',
      project: '全局记忆',
      files: { '.openclaw/MEMORY.md': 'OpenClaw MEMORY.md' },
    },
    {
      module: 'soul',
      category: '人设核心',
      project: '人设设定',
      files: { '.openclaw/SOUL.md': 'OpenClaw SOUL.md' },
    },
  ],
  skillFolders: ['.openclaw/skills'],
  toolFolders: 'none',
  integration: {
    initials: 'Oc',
    description: 'OpenClaw 独立 Context Engine 插件，支持多 Agent 持久化上下文与工作空间。',
    kind: 'plugin',
    installMode: 'manual',
    manualCommand:
      'openclaw plugins install clawhub:@quorindale/openclaw-plugin && openclaw quorindale setup',
    supportsHook: true,
    supportsMcp: true,
    commands: ['openclaw'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.openclaw/openclaw.json', '~/.openclaw'],
    detectPaths: [],
    hookInspectPaths: ['~/.openclaw/openclaw.json'],
    mcpInspectPaths: ['~/.openclaw/openclaw.json'],
    pluginInspectPaths: ['~/.openclaw/openclaw.json'],
  },
};
