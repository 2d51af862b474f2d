import type { AgentPlaces, AgentProfile } from './agent-record';

export const moskCn: AgentProfile = {
  name: 'MOSK CN',
  mark: { image: 'mosk', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: 'usual',
  assetModules: 'none',
  sessionIdPrefixes: ['mkcn-'],
};

export const moskCnPlaces: AgentPlaces = {
  logFolders: 'none',
  memories: 'none',
  skillFolders: ['.mosk-cn/skills'],
  toolFolders: 'none',
  integration: 'none',
};
