import type { AgentPlaces, AgentProfile } from './agent-record';

export const moskCn: AgentProfile = {
  name: 'MOSK CN',
  mark: { image: 'mosk', isBlack: true },
  activityStrategy: 'hook-plugin',
  hooks: 'usual',
  assetModules: 'none',
};

export const moskCnPlaces: AgentPlaces = {
  sessionIdPrefixes: ['mkcn-'],
  logFolders: 'none',
  memories: 'none',
  skillFolders: ['.mosk-cn/skills'],
  toolFolders: 'none',
  integration: 'none',
};
