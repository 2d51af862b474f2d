import type { AgentPlaces, AgentProfile } from './agent-record';

export const workbuddy: AgentProfile = {
  name: 'WorkBuddy',
  mark: { image: 'workbuddy', isBlack: false },
  activityStrategy: 'hook-plugin',
  hooks: {
    sessionStartHook: 'MCP / 日志接入',
    recallHook: 'MCP 主动检索',
    recallApi: 'MCP search',
    captureHook: '本地会话解析',
    commitHook: '手动 / 批量沉淀',
  },
  assetModules: 'none',
  sessionIdPrefixes: 'none',
};

export const workbuddyPlaces: AgentPlaces = {
  logFolders: [{ path: '.workbuddy/projects', depth: 3, logs: /\.jsonl$/i, skippedFolder: 'subagents' }],
  memories: 'none',
  skillFolders: 'none',
  toolFolders: 'none',
  integration: 'none',
};
