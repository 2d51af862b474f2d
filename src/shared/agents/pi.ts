import type { AgentPlaces, AgentProfile } from './agent-record';

export const pi: AgentProfile = {
  name: 'pi Coding Agent',
  mark: { image: 'pi', isBlack: true },
  activityStrategy: 'in-process-plugin',
  hooks: {
    sessionStartHook: 'session_start',
    recallHook: 'before_agent_start / context',
    captureHook: 'turn_end',
    commitHook: 'agent_end / session_shutdown',
  },
  assetModules: 'none',
  sessionIdPrefixes: ['pi-'],
};

export const piPlaces: AgentPlaces = {
  logFolders: [{ path: '.pi/agent/sessions', depth: 2, logs: /\.jsonl$/i }],
  memories: [
    {
      module: 'memories',
      category: '全局规则',
      project: '全局规则',
      files: { '.pi/agent/AGENTS.md': 'pi AGENTS.md' },
    },
  ],
  skillFolders: ['.pi/agent/skills'],
  toolFolders: 'none',
  integration: {
    initials: 'pi',
    description: '安装 pi Coding Agent 扩展，支持自动召回、会话捕获与 Quorindale 工具。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'pi',
    supportsHook: true,
    supportsMcp: true,
    commands: ['pi'],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.pi/agent'],
    detectPaths: [],
    hookInspectPaths: [
      '~/.pi/agent/extensions/quorindale/index.ts',
      '~/.pi/agent/extensions/quorindale/index.js',
    ],
    mcpInspectPaths: [
      '~/.pi/agent/extensions/quorindale/index.ts',
      '~/.pi/agent/extensions/quorindale/index.js',
    ],
    pluginInspectPaths: [
      '~/.pi/agent/extensions/quorindale/index.ts',
      '~/.pi/agent/extensions/quorindale/index.js',
    ],
  },
};
