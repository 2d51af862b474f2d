import type { AgentPlaces, AgentProfile } from './agent-record';

export const dsh: AgentProfile = {
  name: 'DeepSeek Harness',
  mark: { image: 'dsh', isBlack: true },
  activityStrategy: 'in-process-plugin',
  hooks: {
    sessionStartHook: 'session.created',
    recallHook: 'before_prompt',
    captureHook: 'turn_end',
    commitHook: 'session_end',
  },
  assetModules: 'none',
  sessionIdPrefixes: ['dsh-'],
};

export const dshPlaces: AgentPlaces = {
  logFolders: [{ path: '.dsh/sessions', depth: 3, logs: /\.jsonl(\.zstd)?$/i }],
  memories: 'none',
  skillFolders: 'none',
  toolFolders: 'none',
  integration: {
    initials: 'Ds',
    description: '安装 DeepSeek Harness CLI 插件，提供自动召回、会话捕获、MCP 工具与技能。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'dsh',
    supportsHook: true,
    supportsMcp: true,
    commands: ['dsh'],
    excludeCommandSuffixes: [
      '.app/Contents/Resources/runtime/cli/bin/dsh',
      '\\resources\\runtime\\cli\\bin\\dsh.cmd',
    ],
    binaryPaths: [],
    appPaths: [],
    configPaths: ['~/.dsh/profiles/web/package.json', '~/.dsh/profiles'],
    detectPaths: [],
    hookInspectPaths: ['~/.dsh/profiles/web/package.json'],
    mcpInspectPaths: ['~/.dsh/profiles/web/package.json'],
    pluginInspectPaths: ['~/.dsh/profiles/web/package.json'],
  },
};
