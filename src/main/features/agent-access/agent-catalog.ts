import type { AgentInfo } from '@shared/agents';

/** The static description of an agent that the interface receives, whether or not it is installed. */
type AgentDescription = Pick<
  AgentInfo,
  | 'id'
  | 'name'
  | 'initials'
  | 'description'
  | 'kind'
  | 'installMode'
  | 'installerHarness'
  | 'supportsHook'
  | 'supportsMcp'
>;

/**
 * One coding agent: how it is found, and how the product's integration is found in it. In paths, "~"
 * is the home directory of the machine that is searched.
 */
export interface AgentSpec extends AgentDescription {
  /** A command for the user to run; we never run it. */
  manualCommand?: string;
  /** Names to look for on the PATH; the installer needs one of them. */
  commands: string[];
  binaryPaths?: string[];
  appPaths?: string[];
  /** The first path is displayed. For some agents it also receives our MCP server entry. */
  configPaths: [string, ...string[]];
  /** Directories that may outlive an uninstalled agent. */
  detectPaths?: string[];
  /** Files and directories that mention the product once it is integrated. */
  hookInspectPaths?: string[];
  mcpInspectPaths?: string[];
  pluginInspectPaths?: string[];
  /** A program whose path has one of these suffixes belongs to another agent. */
  excludeCommandSuffixes?: string[];
}

const PLUGIN = { kind: 'plugin', installMode: 'installer', supportsHook: true, supportsMcp: true } as const;

const integration = (agent: string) => `~/.quorindale/agent-integrations/${agent}/integration.json`;

const inspectAll = (...paths: string[]) => ({
  hookInspectPaths: paths,
  mcpInspectPaths: paths,
  pluginInspectPaths: paths,
});

/** The coding agents that the product connects, in the order in which they are shown. */
export const QUORINDALE_AGENT_CATALOG: readonly AgentSpec[] = [
  {
    id: 'quorindale-cli',
    name: 'Quorindale CLI',
    initials: 'KX',
    description: 'Quorindale 官方命令行工具，自动同步当前服务地址与 API Key。',
    kind: 'cli',
    installMode: 'cli',
    installerHarness: 'cli',
    supportsHook: false,
    supportsMcp: false,
    commands: ['kx'],
    configPaths: ['~/.quorindale/kxcli.conf'],
    pluginInspectPaths: ['~/.quorindale/kxcli.conf'],
  },
  {
    id: 'hollowmere',
    name: 'Quorindale Hollowmere',
    initials: 'XH',
    description:
      'Quorindale Hollowmere 原生常驻守护进程，内置 Daemon 偏好注入、自动召回、MCP 记忆读写与会话归档。',
    kind: 'native',
    installMode: 'manual',
    manualCommand: 'kx-hollowmere status',
    supportsHook: false,
    supportsMcp: true,
    commands: ['kx-hollowmere'],
    configPaths: ['~/.kx-hollowmere/data'],
    detectPaths: ['~/.kx-hollowmere/data'],
    hookInspectPaths: [],
    mcpInspectPaths: ['~/.kx-hollowmere/data'],
    pluginInspectPaths: ['~/.kx-hollowmere/data'],
  },
  {
    ...PLUGIN,
    id: 'claude-code',
    name: 'Claude Code',
    initials: 'C',
    description: '为 Claude Code 安装官方记忆插件，提供跨项目召回、会话捕获与 MCP 工具。',
    installerHarness: 'claude',
    commands: ['claude'],
    configPaths: ['~/.claude.json', '~/.claude'],
    hookInspectPaths: [
      '~/.claude/settings.json',
      '~/.claude/plugins/installed_plugins.json',
      '~/.quorindale/logs/cc-hooks.log',
    ],
    mcpInspectPaths: ['~/.claude.json', '~/.claude/plugins/installed_plugins.json'],
    pluginInspectPaths: [
      '~/.claude/plugins/installed_plugins.json',
      '~/.quorindale/quorindale-repo/examples/claude-code-memory-plugin',
    ],
  },
  {
    ...PLUGIN,
    id: 'codex',
    name: 'Codex',
    initials: 'Cx',
    description: '为 Codex CLI 与 Codex App 安装官方记忆插件，支持输入前召回与会话后 Commit。',
    installerHarness: 'codex',
    commands: ['codex'],
    appPaths: ['/Applications/Codex.app', '~/Applications/Codex.app'],
    configPaths: ['~/.codex/config.toml', '~/.codex'],
    hookInspectPaths: [
      '~/.codex/hooks.json',
      '~/.codex/config.toml',
      '~/.quorindale/hook-state/codex',
      '~/.quorindale/logs/codex-hooks.log',
    ],
    mcpInspectPaths: ['~/.codex/config.toml', '~/.codex/plugins/cache/quorindale', '~/.codex/plugins'],
    pluginInspectPaths: [
      '~/.codex/plugins/cache/quorindale',
      '~/.codex/plugins',
      '~/.codex/config.toml',
      '~/.quorindale/quorindale-repo/examples/codex-memory-plugin',
    ],
  },
  {
    ...PLUGIN,
    id: 'antigravity',
    name: 'Antigravity',
    initials: 'Ag',
    description:
      '为 Antigravity（反重力）桌面端与 agy CLI 安装官方记忆插件，支持自动召回、会话捕获与 MCP 工具。',
    installerHarness: 'antigravity',
    commands: ['agy'],
    binaryPaths: ['~/AppData/Local/agy/bin/agy.exe'],
    appPaths: ['/Applications/Antigravity.app', '~/Applications/Antigravity.app'],
    configPaths: ['~/.gemini/config/mcp_config.json', '~/.gemini/config'],
    detectPaths: ['~/.gemini/config'],
    hookInspectPaths: ['~/.gemini/config/plugins/quorindale-memory/hooks.json', integration('antigravity')],
    mcpInspectPaths: [
      '~/.gemini/config/plugins/quorindale-memory/mcp_config.json',
      '~/.gemini/config/mcp_config.json',
    ],
    pluginInspectPaths: [
      '~/.gemini/config/plugins/quorindale-memory/plugin.json',
      '~/.gemini/config/plugins/quorindale-memory/hooks.json',
      integration('antigravity'),
    ],
  },
  {
    ...PLUGIN,
    id: 'cursor',
    name: 'Cursor',
    initials: 'Cu',
    description: '通过官方 Plugin、Hook、MCP 与 Rule 接入 Cursor，自动沉淀项目经验。',
    installerHarness: 'cursor',
    commands: ['cursor', 'cursor-agent'],
    binaryPaths: [
      '/usr/bin/cursor',
      '/opt/cursor/cursor',
      '/usr/share/cursor/cursor',
      '~/AppData/Local/Programs/cursor/Cursor.exe',
      '~/AppData/Local/Programs/Cursor/Cursor.exe',
    ],
    appPaths: ['/Applications/Cursor.app', '~/Applications/Cursor.app'],
    configPaths: ['~/.cursor/mcp.json', '~/.cursor'],
    detectPaths: ['~/.cursor'],
    hookInspectPaths: ['~/.cursor/hooks.json', integration('cursor')],
    mcpInspectPaths: [
      '~/.cursor/mcp.json',
      '~/.cursor/mcp/mcp.json',
      '~/Library/Application Support/Cursor/User/mcp.json',
    ],
    pluginInspectPaths: [integration('cursor')],
  },
  {
    ...PLUGIN,
    id: 'mosk',
    name: 'MOSK / MOSK CN',
    initials: 'Mk',
    description: '为 MOSK / MOSK CN 配置 Quorindale Hook 与 MCP 上下文连接。',
    kind: 'mcp',
    installerHarness: 'mosk,mosk-cn',
    commands: ['mosk', 'mosk-cn'],
    binaryPaths: [
      '~/AppData/Local/Programs/Mosk/Mosk.exe',
      '~/AppData/Local/Programs/Mosk CN/Mosk CN.exe',
      '~/AppData/Local/Programs/MOSK/MOSK.exe',
    ],
    appPaths: [
      '/Applications/Mosk.app',
      '/Applications/MOSK.app',
      '/Applications/Mosk CN.app',
      '/Applications/MOSK CN.app',
      '/Applications/MOSK FENNIK.app',
      '/Applications/MOSK FENNIK CN.app',
      '~/Applications/Mosk.app',
      '~/Applications/MOSK.app',
      '~/Applications/Mosk CN.app',
      '~/Applications/MOSK CN.app',
      '~/Applications/MOSK FENNIK CN.app',
    ],
    configPaths: ['~/.mosk/mcp.json', '~/.mosk-cn/mcp.json'],
    detectPaths: ['~/.mosk', '~/.mosk-cn'],
    hookInspectPaths: [
      '~/.mosk/hooks.json',
      '~/.mosk-cn/hooks.json',
      integration('mosk'),
      integration('mosk-cn'),
    ],
    mcpInspectPaths: [
      '~/.mosk/mcp.json',
      '~/.mosk-cn/mcp.json',
      '~/Library/Application Support/Mosk/User/mcp.json',
      '~/Library/Application Support/Mosk CN/User/mcp.json',
      '~/AppData/Roaming/Mosk/User/mcp.json',
      '~/AppData/Roaming/Mosk CN/User/mcp.json',
    ],
    pluginInspectPaths: [integration('mosk'), integration('mosk-cn')],
  },
  {
    ...PLUGIN,
    id: 'mosk-cli',
    name: 'MoskCode CLI 2.0',
    initials: 'Mc',
    description: '使用 Codex 兼容插件为 MoskCode CLI 2.0 提供记忆召回、会话捕获与 MCP。',
    installerHarness: 'mosk-cli',
    commands: ['mosk-cli', 'moskcli', 'moskx'],
    configPaths: ['~/.mosk/moskcli.toml'],
    ...inspectAll('~/.mosk/plugins/cache/quorindale', '~/.mosk/moskcli.toml'),
  },
  {
    ...PLUGIN,
    id: 'opencode',
    name: 'OpenCode',
    initials: 'Op',
    description: '安装统一 OpenCode 插件，支持仓库上下文检索、记忆工具与会话同步。',
    installerHarness: 'opencode',
    commands: ['opencode'],
    binaryPaths: ['~/.opencode/bin/opencode', '~/.cache/opencode/bin/opencode'],
    configPaths: ['~/.config/opencode/opencode.json', '~/.config/opencode'],
    hookInspectPaths: [
      '~/.config/opencode/plugins/quorindale.js',
      '~/.config/opencode/plugins/quorindale',
      '~/.config/opencode/quorindale-config.json',
    ],
    mcpInspectPaths: [
      '~/.config/opencode/opencode.json',
      '~/.config/opencode/opencode.jsonc',
      '~/.config/opencode/quorindale-config.json',
    ],
    pluginInspectPaths: [
      '~/.config/opencode/plugins/quorindale.js',
      '~/.config/opencode/plugins/quorindale',
      '~/.config/opencode/opencode.json',
      '~/.config/opencode/opencode.jsonc',
    ],
  },
  {
    ...PLUGIN,
    id: 'zcode',
    name: 'ZCode',
    initials: 'Zc',
    description: '通过 ZCode 插件、Hook 与 MCP 接入 Quorindale 跨会话记忆能力。',
    installerHarness: 'zcode',
    commands: ['zcode'],
    appPaths: ['/Applications/ZCode.app', '~/Applications/ZCode.app'],
    configPaths: ['~/.zcode/cli/config.json', '~/.zcode'],
    detectPaths: ['~/.zcode'],
    hookInspectPaths: ['~/.zcode/hooks.json', '~/.zcode/cli/config.json', integration('zcode')],
    mcpInspectPaths: ['~/.zcode/mcp.json', '~/.zcode/cli/config.json', '~/.agents/mcp.json'],
    pluginInspectPaths: [integration('zcode'), '~/.zcode/hooks.json', '~/.zcode/cli/config.json'],
  },
  {
    ...PLUGIN,
    id: 'pi',
    name: 'pi Coding Agent',
    initials: 'pi',
    description: '安装 pi Coding Agent 扩展，支持自动召回、会话捕获与 Quorindale 工具。',
    installerHarness: 'pi',
    commands: ['pi'],
    configPaths: ['~/.pi/agent'],
    ...inspectAll('~/.pi/agent/extensions/quorindale/index.ts', '~/.pi/agent/extensions/quorindale/index.js'),
  },
  {
    ...PLUGIN,
    id: 'kimicode',
    name: 'Kimi Code',
    initials: 'Km',
    description: '通过原生插件、Hook 与 MCP 为 Kimi Code 提供记忆召回和会话捕获。',
    installerHarness: 'kimicode',
    commands: ['kimi'],
    configPaths: ['~/.kimi-code'],
    detectPaths: ['~/.kimi-code'],
    ...inspectAll(
      '~/.kimi-code/plugins/installed.json',
      '~/.kimi-code/plugins/managed/quorindale-memory/kimi.plugin.json',
      integration('kimicode'),
    ),
    mcpInspectPaths: ['~/.kimi-code/plugins/installed.json', integration('kimicode')],
  },
  {
    ...PLUGIN,
    id: 'codebuddy',
    name: 'CodeBuddy',
    initials: 'Cb',
    description: '安装 CodeBuddy Quorindale 记忆插件，实现跨会话上下文共享。',
    installerHarness: 'codebuddy',
    commands: ['codebuddy'],
    appPaths: [
      '/Applications/CodeBuddy.app',
      '/Applications/CodeBuddy CN.app',
      '~/Applications/CodeBuddy.app',
      '~/Applications/CodeBuddy CN.app',
    ],
    configPaths: ['~/.codebuddy'],
    detectPaths: ['~/.codebuddy'],
    hookInspectPaths: ['~/.codebuddy/hooks.json', '~/.codebuddy/plugins', integration('codebuddy')],
    mcpInspectPaths: ['~/.codebuddy/mcp.json', '~/.codebuddy/settings.json', integration('codebuddy')],
    pluginInspectPaths: [
      '~/.codebuddy/plugins',
      '~/.codebuddy/mcp.json',
      '~/.quorindale/agent-integrations/codebuddy/marketplace/quorindale-memory/.codebuddy-plugin/plugin.json',
      integration('codebuddy'),
    ],
  },
  {
    ...PLUGIN,
    id: 'qoder',
    name: 'Qoder CLI',
    initials: 'Qd',
    description: '为 Qoder CLI（支持 qodercli 与国内版 qoderclicn）安装官方记忆插件，支持召回、捕获与 MCP。',
    installerHarness: 'qoder',
    commands: ['qodercli', 'qoderclicn'],
    binaryPaths: ['~/.qoder/bin/qodercli/qodercli.exe'],
    configPaths: ['~/.qoder/settings.json', '~/.qoder-cn/settings.json', '~/.qoder'],
    ...inspectAll(
      '~/.qoder/plugins/installed_plugins_v2.json',
      '~/.qoder-cn/plugins/installed_plugins_v2.json',
      integration('qoder'),
    ),
    hookInspectPaths: [
      '~/.qoder/plugins/installed_plugins_v2.json',
      '~/.qoder-cn/plugins/installed_plugins_v2.json',
      '~/.qoder/settings.json',
      '~/.qoder-cn/settings.json',
      integration('qoder'),
    ],
  },
  {
    ...PLUGIN,
    id: 'copilot',
    name: 'GitHub Copilot',
    initials: 'Cp',
    description: '为 GitHub Copilot CLI 安装官方 Hook、MCP 与 Skill 记忆插件，提供跨会话上下文召回。',
    installerHarness: 'copilot',
    commands: [],
    configPaths: ['~/.copilot/mcp-config.json', '~/.copilot'],
    detectPaths: ['~/.copilot'],
    ...inspectAll('~/.copilot/hooks/quorindale-copilot.json', integration('copilot')),
    mcpInspectPaths: ['~/.copilot/mcp-config.json', integration('copilot')],
  },
  {
    ...PLUGIN,
    id: 'dsh',
    name: 'DeepSeek Harness',
    initials: 'Ds',
    description: '安装 DeepSeek Harness CLI 插件，提供自动召回、会话捕获、MCP 工具与技能。',
    installerHarness: 'dsh',
    commands: ['dsh'],
    configPaths: ['~/.dsh/profiles/web/package.json', '~/.dsh/profiles'],
    excludeCommandSuffixes: [
      '.app/Contents/Resources/runtime/cli/bin/dsh',
      '\\resources\\runtime\\cli\\bin\\dsh.cmd',
    ],
    ...inspectAll('~/.dsh/profiles/web/package.json'),
  },
  {
    ...PLUGIN,
    id: 'dsh-desktop',
    name: 'DeepSeek Harness Desktop',
    initials: 'Dd',
    description: '为 DeepSeek Harness Desktop 桌面端安装官方记忆插件，提供自动召回与会话捕获。',
    installerHarness: 'dsh-desktop',
    commands: [],
    binaryPaths: ['~/AppData/Local/Programs/DeepSeek Harness/resources/runtime/cli/bin/dsh.cmd'],
    appPaths: ['/Applications/DeepSeek Harness.app', '~/Applications/DeepSeek Harness.app'],
    configPaths: ['~/.dsh/profiles/desktop/package.json', '~/.dsh/profiles/desktop'],
    detectPaths: ['~/.dsh/profiles/desktop'],
    ...inspectAll('~/.dsh/profiles/desktop/package.json'),
  },
  {
    ...PLUGIN,
    id: 'openclaw',
    name: 'OpenClaw',
    initials: 'Oc',
    description: 'OpenClaw 独立 Context Engine 插件，支持多 Agent 持久化上下文与工作空间。',
    installMode: 'manual',
    manualCommand:
      'openclaw plugins install clawhub:@quorindale/openclaw-plugin && openclaw quorindale setup',
    commands: ['openclaw'],
    configPaths: ['~/.openclaw/openclaw.json', '~/.openclaw'],
    ...inspectAll('~/.openclaw/openclaw.json'),
  },
  {
    ...PLUGIN,
    id: 'hermes',
    name: 'Hermes Agent',
    initials: 'Hm',
    description: 'Hermes Agent 官方目录插件，支持自动记忆召回、会话采集与 HTTP MCP 工具。',
    installMode: 'manual',
    manualCommand: 'hermes plugins install quorindale --enable && hermes memory setup quorindale',
    commands: ['hermes'],
    configPaths: ['~/.hermes/config.yaml', '~/.hermes'],
    ...inspectAll('~/.hermes/config.yaml', '~/.hermes/plugins/quorindale'),
    mcpInspectPaths: ['~/.hermes/config.yaml', '~/.hermes/.env'],
  },
];
