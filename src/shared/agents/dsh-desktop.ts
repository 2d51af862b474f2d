import type { AgentPlaces, AgentProfile } from './agent-record';
import { dsh } from './dsh';

export const dshDesktop: AgentProfile = { ...dsh, name: 'DeepSeek Harness Desktop' };

export const dshDesktopPlaces: AgentPlaces = {
  logFolders: 'none',
  memories: 'none',
  skillFolders: 'none',
  toolFolders: 'none',
  integration: {
    initials: 'Dd',
    description: '为 DeepSeek Harness Desktop 桌面端安装官方记忆插件，提供自动召回与会话捕获。',
    kind: 'plugin',
    installMode: 'installer',
    installerHarness: 'dsh-desktop',
    supportsHook: true,
    supportsMcp: true,
    commands: [],
    binaryPaths: ['~/AppData/Local/Programs/DeepSeek Harness/resources/runtime/cli/bin/dsh.cmd'],
    appPaths: ['/Applications/DeepSeek Harness.app', '~/Applications/DeepSeek Harness.app'],
    configPaths: ['~/.dsh/profiles/desktop/package.json', '~/.dsh/profiles/desktop'],
    detectPaths: ['~/.dsh/profiles/desktop'],
    hookInspectPaths: ['~/.dsh/profiles/desktop/package.json'],
    mcpInspectPaths: ['~/.dsh/profiles/desktop/package.json'],
    pluginInspectPaths: ['~/.dsh/profiles/desktop/package.json'],
  },
};
