/*
 * Checks which status and message `evaluateAgentPluginStatus` picks for an agent. The rows share
 * one input for which nothing is left to do, and each names only the fields it changes. Several
 * rows break more than one condition at once, which pins the order of the checks as well as their
 * outcome. The messages are compared in part, so a row can quote just the piece that matters to
 * it.
 */
import { expect, test } from 'vitest';
import { evaluateAgentPluginStatus, type PluginStatusInput } from './agent-plugin-status';

const url = 'https://kx.example/api';
/**
 * The two sides differ in spelling on purpose. The address has spaces around it, a scheme in
 * capitals and two trailing slashes, and the installed version has a "v". The first row passes
 * only if the comparison ignores all of that.
 */
const ready: PluginStatusInput = {
  agentId: 'codex',
  isRemote: false,
  connected: true,
  installedPluginVersion: 'v1.4.0',
  latestPluginVersion: '1.4.0',
  configured: { url: ' HTTPS://kx.example/api// ', apiKey: 'key' },
  connection: { baseUrl: url, apiKey: 'key' },
};

// The row that is behind also has no configuration, yet expects `outdated`, so the version must be
// checked before the configuration. An empty `apiKey` occurs twice: with a `keyFailure` the
// addresses are still compared and the result is `ready`, without one the result is `unknown` even
// though the addresses differ.
test.each<[string, Partial<PluginStatusInput>, string, string]>([
  ['all in order', {}, 'ready', '插件已就绪（当前 v1.4.0，最新 v1.4.0），本地配置与当前连接一致'],
  [
    'a version that nobody can read',
    { installedPluginVersion: 'dev' },
    'ready',
    '插件已就绪（版本未知，最新 v1.4.0），本地配置与当前连接一致',
  ],
  ['newer than published', { installedPluginVersion: '2.0.0-rc.1' }, 'ready', '当前 v2.0.0-rc.1'],
  [
    'behind, and configured for another server',
    { installedPluginVersion: '0.3.1', configured: null },
    'outdated',
    '本地插件版本落后（当前 v0.3.1，最新 v1.4.0），需要更新',
  ],
  [
    'no configuration',
    { configured: null, isRemote: true },
    'config-mismatch',
    '远端缺少 kxcli.conf 连接配置，需要同步配置',
  ],
  [
    'another server',
    { configured: { url: 'http://old', apiKey: 'key' } },
    'config-mismatch',
    '本地配置地址（http://old）与当前连接不一致，需要同步配置',
  ],
  [
    'another key',
    { configured: { url, apiKey: 'old' } },
    'config-mismatch',
    '本地配置的 API Key 与当前连接不一致，需要同步配置',
  ],
  [
    "another server in the agent's own configuration",
    { ownServers: [{ url: 'http://old/mcp', apiKey: 'key' }] },
    'config-mismatch',
    '本地的 MCP 配置（http://old/mcp）与当前连接不一致，需要同步配置',
  ],
  [
    'a configuration of its own that nobody can parse',
    { unreadablePath: '~/.cursor/mcp.json' },
    'unknown',
    '插件已安装，但本地无法解析 ~/.cursor/mcp.json，其中的服务地址未核对',
  ],
  [
    'a file that nobody may read, and no other trace',
    { connected: false, unreadablePath: '~/.codex/config.toml' },
    'unknown',
    '本地无法读取 ~/.codex/config.toml，是否已安装 Quorindale 插件未知',
  ],
  [
    "the same one in the agent's own",
    { ownServers: [{ url: `${url}/mcp`, apiKey: 'key' }] },
    'ready',
    '当前 v1.4.0',
  ],
  [
    'a connection that only works on this computer',
    {
      configured: { url: 'http://team', apiKey: 'theirs' },
      connection: { baseUrl: 'http://127.0.0.1:1933', apiKey: 'key', isOutOfReach: true },
      isRemote: true,
    },
    'ready',
    '远端使用自己的服务（http://team）',
  ],
  [
    'another key, but none to compare with',
    { connection: { baseUrl: url, apiKey: '', keyFailure: 'offline' } },
    'ready',
    '插件已就绪',
  ],
  [
    'another server, but none is connected',
    { configured: { url: 'http://old', apiKey: 'key' }, connection: { baseUrl: url, apiKey: '' } },
    'unknown',
    '尚未连接 Quorindale',
  ],
  ['no plug-in', { connected: false }, 'not-installed', '本地未安装 Quorindale 插件，需要安装'],
  [
    'the command line, which has no plug-in to be behind',
    { agentId: 'quorindale-cli', installedPluginVersion: '0.1.0' },
    'ready',
    '插件已就绪，本地配置与当前连接一致',
  ],
  [
    'the harness, which needs no configuration',
    { agentId: 'hollowmere', configured: null },
    'ready',
    'Hollowmere 原生内置 Daemon + MCP 接入，无需额外安装插件',
  ],
])('%s', (_, input, pluginStatus, message) => {
  // The spread is shallow: a row that gives `connection` or `configured` replaces the whole
  // object, so it has to repeat the address or key that it wants to keep.
  const status = evaluateAgentPluginStatus({ ...ready, ...input });
  expect(status).toMatchObject({ pluginStatus, pluginStatusMessage: expect.stringContaining(message) });
});
