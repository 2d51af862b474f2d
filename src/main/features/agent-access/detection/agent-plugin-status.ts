/*
 * Turns what was found out about one agent into a single status with a message for the user. The
 * versions, addresses and keys are compared first, then a chain of early returns picks the first
 * condition that applies, so the order of the checks is the order of urgency. A missing plug-in
 * comes before an outdated one, and that before a configuration that differs. `configSynced` is
 * computed apart from this chain and accompanies every outcome.
 */
import { textFor } from '@desktop-kit/services/interface-language';
import type { AgentInfo } from '@shared/agents';
import { compareSemver, parseSemver } from '@shared/plugin-version';
import type { ActiveConnection } from '../active-connection';
import { type ConfiguredServer, isSameEndpoint } from '../configuration/kxcli-conf';
import { isSameServerInEntry } from '../configuration/mcp-entry';

export interface PluginStatusInput {
  agentId: string;
  isRemote: boolean;
  connected: boolean;
  installedPluginVersion?: string;
  latestPluginVersion?: string;
  configured: ConfiguredServer | null;
  /** The servers in the agent's own MCP configuration. */
  ownServers?: ConfiguredServer[];
  connection: ActiveConnection;
  /** A file that may hold the integration or its entry, but can't be read or parsed. */
  unreadablePath?: string;
}

/**
 * `describeAgent` spreads these fields into its result last, so they would win over fields of the
 * same name there.
 */
export type PluginStatusEvaluation = Pick<
  AgentInfo,
  'pluginStatus' | 'pluginStatusMessage' | 'configSynced' | 'latestPluginVersion'
>;

/** Determines the most urgent action that the user has to take for an agent. */
export function evaluateAgentPluginStatus(input: PluginStatusInput): PluginStatusEvaluation {
  const { agentId, connected, configured, connection } = input;
  const place = input.isRemote ? '远端' : '本地';
  // An unreadable version such as "dev" becomes undefined here, and "v1.4.0" becomes "1.4.0", so
  // the messages can add their own "v".
  const installed = parseSemver(input.installedPluginVersion)?.normalized;
  const latest = parseSemver(input.latestPluginVersion)?.normalized;
  const isCli = agentId === 'quorindale-cli';

  const isSameUrl = isSameEndpoint(configured?.url, connection.baseUrl);
  // Without a key to compare with, any configured key counts as the same. Otherwise a key that
  // couldn't be obtained would be reported as a mismatch.
  const isSameKey = !connection.apiKey || configured?.apiKey === connection.apiKey;
  const otherServer = input.ownServers?.find((server) => !isSameServerInEntry(server, connection));
  const configSynced = isSameUrl && isSameKey && !otherServer;
  const status = (
    pluginStatus: AgentInfo['pluginStatus'],
    pluginStatusMessage: string,
  ): PluginStatusEvaluation => ({
    pluginStatus,
    pluginStatusMessage,
    configSynced,
    latestPluginVersion: latest,
  });
  // `reason` follows the place directly and has to read on from it: "的 MCP 配置…" becomes "本地的 MCP
  // 配置…".
  const mismatch = (reason: string) => status('config-mismatch', `${place}${reason}，需要同步配置`);

  // This agent needs neither plug-in nor configuration, so it has to leave before the checks
  // below, which would report a missing `kxcli.conf`.
  if (agentId === 'hollowmere') {
    return connected
      ? status('ready', 'Hollowmere 原生内置 Daemon + MCP 接入，无需额外安装插件')
      : status('not-installed', `${place}未检测到 Quorindale Hollowmere 运行实例`);
  }
  // Must precede the next check: with an unreadable file, the lack of evidence doesn't prove that
  // the plug-in is missing.
  if (!connected && input.unreadablePath) {
    return status('unknown', `${place}无法读取 ${input.unreadablePath}，是否已安装 Quorindale 插件未知`);
  }
  if (!connected) {
    return status(
      'not-installed',
      isCli && !configured?.url
        ? `${place}尚未配置 Quorindale CLI，需要安装或同步配置`
        : `${place}未安装 Quorindale 插件，需要安装`,
    );
  }
  // Only a version known to be lower counts: 0.3.1 is behind 1.4.0, while 2.0.0-rc.1 or an unknown
  // version goes on to the configuration checks.
  if (!isCli && compareSemver(installed, latest) === -1) {
    return status('outdated', `${place}插件版本落后（当前 v${installed}，最新 v${latest}），需要更新`);
  }
  if (!connection.apiKey && connection.keyFailure === undefined) {
    return status(
      'unknown',
      textFor(
        '插件已安装；尚未连接 Quorindale，配置未核对',
        "The plug-in is installed. Not connected to Quorindale, so its configuration wasn't checked.",
      ),
    );
  }
  if (!configured?.url) return mismatch('缺少 kxcli.conf 连接配置');
  // Has to come before the mismatch below, or the user would be told to copy an address that
  // doesn't work on the other machine. `configSynced` stays false although the status is `ready`.
  if (connection.isOutOfReach && !isSameUrl) {
    return status(
      'ready',
      `插件已就绪，${place}使用自己的服务（${configured.url}）；当前连接的地址只在本机有效`,
    );
  }
  if (!isSameUrl) return mismatch(`配置地址（${configured.url}）与当前连接不一致`);
  if (!isSameKey) return mismatch('配置的 API Key 与当前连接不一致');
  if (otherServer) return mismatch(`的 MCP 配置（${otherServer.url}）与当前连接不一致`);
  // By now everything that could be read agrees, so only the unreadable file keeps the status from
  // being `ready`.
  if (input.unreadablePath) {
    return status('unknown', `插件已安装，但${place}无法解析 ${input.unreadablePath}，其中的服务地址未核对`);
  }
  return status(
    'ready',
    isCli
      ? `插件已就绪，${place}配置与当前连接一致`
      : `插件已就绪（${describeVersions(installed, latest)}），${place}配置与当前连接一致`,
  );
}

function describeVersions(installed?: string, latest?: string): string {
  const current = installed ? `当前 v${installed}` : '版本未知';
  return latest ? `${current}，最新 v${latest}` : current;
}
