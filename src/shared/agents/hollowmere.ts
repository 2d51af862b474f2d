import type { AgentPlaces, AgentProfile } from './agent-record';

export const hollowmere: AgentProfile = {
  name: 'Quorindale Hollowmere',
  mark: 'product-logo',
  activityStrategy: 'hollowmere-daemon',
  hooks: 'usual',
  assetModules: [
    {
      id: 'soul',
      alwaysShowTab: true,
      labelZh: '人设与偏好 (SOUL)',
      labelEn: 'Persona & Preferences',
      benefitZh:
        'Hollowmere 的 SOUL 人设与长期偏好同步至 Quorindale 后，换设备或在其他 Agent 对话时同样懂你的习惯。',
      benefitEn:
        'Sync Hollowmere SOUL persona and long-term preferences to Quorindale so your style stays consistent everywhere.',
      scannedPathsHint: ['~/.kx-hollowmere/data/*/SOUL.md', '~/.kx-hollowmere/data/*/preferences'],
    },
    {
      id: 'playbooks',
      alwaysShowTab: true,
      benefitZh: '将沉淀的巡检、发版与协作 SOP 手册同步到 Quorindale，便于跨设备与多 Agent 检索复用。',
      benefitEn:
        'Sync Hollowmere collaboration SOPs and playbooks to Quorindale for cross-agent recall and reuse.',
      scannedPathsHint: ['~/.kx-hollowmere/data/*/playbooks', '~/.kx-hollowmere/playbooks'],
    },
  ],
  sessionIdPrefixes: 'none',
};

export const hollowmerePlaces: AgentPlaces = {
  logFolders: 'own-scan',
  memories: [
    {
      module: 'soul',
      category: '人设核心',
      project: 'Hollowmere · {folder}',
      files: { 'SOUL.md': 'SOUL.md ({folder})' },
      eachIn: { folder: '.kx-hollowmere/data' },
    },
    {
      module: 'soul',
      category: '长期偏好',
      project: 'Hollowmere · {folder}',
      folders: ['preferences', 'memories/preferences'],
      depth: 3,
      eachIn: { folder: '.kx-hollowmere/data' },
    },
    {
      module: 'playbooks',
      category: '协作手册',
      project: 'Hollowmere · {folder}',
      folders: ['playbooks'],
      depth: 3,
      eachIn: { folder: '.kx-hollowmere/data' },
    },
    {
      module: 'memories',
      category: '实例记忆',
      project: 'Hollowmere · {folder}',
      folders: ['memories'],
      depth: 3,
      skippedFolder: 'preferences',
      eachIn: { folder: '.kx-hollowmere/data' },
    },
    {
      module: 'playbooks',
      category: '协作手册',
      project: 'Hollowmere 协作手册',
      folders: ['.kx-hollowmere/playbooks'],
      depth: 3,
    },
  ],
  skillFolders: ['.kx-hollowmere/skills'],
  toolFolders: 'none',
  integration: {
    initials: 'XH',
    description:
      'Quorindale Hollowmere 原生常驻守护进程，内置 Daemon 偏好注入、自动召回、MCP 记忆读写与会话归档。',
    kind: 'native',
    installMode: 'manual',
    manualCommand: 'kx-hollowmere status',
    supportsHook: false,
    supportsMcp: true,
    commands: ['kx-hollowmere'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.kx-hollowmere/data'],
    detectPaths: ['~/.kx-hollowmere/data'],
    hookInspectPaths: [],
    mcpInspectPaths: ['~/.kx-hollowmere/data'],
    pluginInspectPaths: ['~/.kx-hollowmere/data'],
  },
};
