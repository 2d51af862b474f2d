/*
 * Renders a definition list of one agent's setup, taken from its AgentInfo and from two props
 * about the connection and the machine. The environment, credentials and config file rows are
 * fixed, while the version, current configuration and capability rows depend on the agent having
 * something to show.
 */
import { pluginVersionLabel } from '@renderer/agent-model/agent-status';
import { CircleCheckIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import type { ReactNode } from 'react';

/**
 * The status card's props extend this interface, so a field added here becomes one of that card's
 * props too.
 */
export interface AgentFactsProps {
  agent: AgentInfo;
  /**
   * Chooses the wording of the credentials row: "email" names the workspace's key, and other modes
   * name the connection's.
   */
  connectionMode: WorkspaceSnapshot['mode'];
  isRemote: boolean;
  language: InterfaceLanguage;
}

/** Lists an agent's environment, plug-in version, configuration and enabled capabilities. */
export function AgentFacts({ agent, connectionMode, isRemote, language }: AgentFactsProps) {
  const text = textIn(language);
  const versionLabel = pluginVersionLabel(agent, language);
  // A flag that isn't set leaves a falsy entry, which the filter removes before the names are
  // joined. With just mcpConnected set, the row reads "MCP Tools"; with neither set, the join
  // gives an empty string and the row falls back to saying that the configuration is ready.
  const capabilities = [
    agent.mcpConnected && text('MCP 工具', 'MCP Tools'),
    agent.hookConnected && text('会话 Hook 召回与提交', 'Session Hook recall & commit'),
  ].filter(Boolean);
  // The hint on whether the configuration matches the connection belongs to the configured URL, so
  // an agent without that URL shows neither.
  return (
    <dl className="kx-connect-agent__facts">
      <Fact label={isRemote ? text('远端环境', 'Remote Env') : text('本机环境', 'Local Env')}>
        <span lang="zh-CN">{agent.runtimeDetail}</span>
      </Fact>
      {versionLabel && <Fact label={text('插件版本', 'Plugin Version')}>{versionLabel}</Fact>}
      <Fact label={text('接入凭证', 'Credentials')}>
        {connectionMode === 'email'
          ? text('当前工作空间 API Key', 'Current workspace API Key')
          : text('当前连接 API Key', 'Current connection API Key')}
      </Fact>
      <Fact label={text('配置文件', 'Config File')}>
        <code>{agent.configPath}</code>
      </Fact>
      {agent.configuredUrl && (
        <Fact label={text('当前配置', 'Current Config')}>
          <code>{agent.configuredUrl}</code>
          <span className="kx-connect-agent__sync-hint" data-synced={agent.configSynced}>
            {agent.configSynced
              ? text('（与当前连接一致）', ' (matches current connection)')
              : text('（与当前连接不一致）', ' (differs from current connection)')}
          </span>
        </Fact>
      )}
      {agent.connected && (
        <Fact label={text('已启用能力', 'Enabled')}>
          <span className="kx-connect-agent__enabled">
            <CircleCheckIcon size={14} />
            {capabilities.join(' · ') || text('Quorindale 配置已就绪', 'Quorindale config ready')}
          </span>
        </Fact>
      )}
    </dl>
  );
}

/**
 * The fragment adds no element of its own, which keeps each dt and dd a direct child of the dl.
 */
const Fact = ({ label, children }: { label: string; children: ReactNode }) => (
  <>
    <dt>{label}</dt>
    <dd>{children}</dd>
  </>
);
