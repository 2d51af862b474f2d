import type { AgentPlaces, AgentProfile } from './agent-record';

export const quorindaleCli: AgentProfile = {
  name: 'Quorindale CLI',
  assetOwner: 'Quorindale',
  mark: 'product-logo',
  activityStrategy: 'hook-plugin',
  hooks: 'usual',
  assetModules: 'none',
  sessionIdPrefixes: 'none',
};

export const quorindaleCliPlaces: AgentPlaces = {
  logFolders: 'none',
  memories: [
    {
      module: 'memories',
      category: '自动记忆',
      project: '本机 Quorindale 记忆',
      folders: ['.quorindale/memories'],
      depth: 2,
      onRemote: { project: '远端 Quorindale 记忆' },
    },
  ],
  skillFolders: 'none',
  toolFolders: 'none',
  integration: {
    initials: 'KX',
    description: 'Quorindale 官方命令行工具，自动同步当前服务地址与 API Key。',
    kind: 'cli',
    installMode: 'cli',
    installerHarness: 'cli',
    supportsHook: false,
    supportsMcp: false,
    commands: ['kx'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.quorindale/kxcli.conf'],
    detectPaths: [],
    hookInspectPaths: [],
    mcpInspectPaths: [],
    pluginInspectPaths: ['~/.quorindale/kxcli.conf'],
  },
};
