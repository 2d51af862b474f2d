/*
 * Shows what state an agent's plug-in is in and offers the actions that fit it. The agent goes
 * through pluginActions, which decides on the buttons, while the action prop supplies their click
 * handlers and the last result. A click passes through ServerChangeQuestion before it reaches the
 * handler. Below the buttons come the status message, the facts, the result with its output, and
 * the install command, each of the optional parts drawn when it has content.
 */
import { isAgentAutoConnectable } from '@renderer/agent-model/agent-lists';
import { ResultAlert } from '@renderer/components/actions/result-alert';
import { DownloadIcon, RefreshIcon } from '@renderer/components/icons/line-icons';
import { ServerChangeQuestion } from '@renderer/components/machines/server-change-question';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { InterfaceLanguage } from '@shared/preferences';
import { Alert, Button } from 'antd';
import { AgentFacts, type AgentFactsProps } from './agent-facts';
import { InstallCommand } from './install-command';
import { pluginActions } from './plugin-actions';
import type { PluginActionState } from './use-plugin-action';

interface AgentPluginStatusCardProps extends AgentFactsProps {
  /**
   * Owned by the dialog, so the running action and its result outlive this card when another agent
   * is selected.
   */
  action: PluginActionState;
  /**
   * Passed on to the copy button of the install command; it may be absent while the key is loading
   * or when there is no connection.
   */
  apiKey?: string;
}

/**
 * Needs one entry for each plug-in status, because the banner looks up its type by status without
 * a fallback.
 */
const BANNER_TYPES = {
  ready: 'success',
  'not-installed': 'info',
  outdated: 'warning',
  'config-mismatch': 'warning',
  unknown: 'warning',
} as const;

/** The state of one agent's plug-in, with the buttons that install, update or sync it. */
export function AgentPluginStatusCard({
  agent,
  action,
  apiKey,
  connectionMode,
  isRemote,
  language,
}: AgentPluginStatusCardProps) {
  const text = textIn(language);
  // Both actions can be offered at once: an outdated, installable plug-in whose configuration
  // isn't synced gets the update and the sync button. The sync button is the primary one just when
  // there is no installer button beside it.
  const { installer, canSync } = pluginActions(agent);
  // These are button props with an onClick of their own. That handler goes to ServerChangeQuestion
  // as onConfirm, and the Button takes the onClick that the question hands back. It has to stay
  // after the spread, or the spread would restore the direct handler and skip the question.
  const [install, sync] = [action.button('install', agent.id), action.button('sync', agent.id)];
  // Looked up by agent id, so that the outcome of an action is asked for under the agent it was
  // run on.
  const result = action.resultOf(agent.id);
  return (
    <div className="kx-connect-agent__card">
      <div className="kx-connect-agent__heading">
        <h4>{statusTitle(agent, isRemote, language)}</h4>
        {installer && (
          <ServerChangeQuestion {...{ language }} agents={[agent]} onConfirm={install.onClick}>
            {(onClick) => (
              <Button
                type="primary"
                data-action="agent-drawer-install"
                icon={installer === 'install' ? <DownloadIcon size={14} /> : <RefreshIcon size={14} />}
                {...install}
                onClick={onClick}
              >
                {installer === 'install'
                  ? text('一键安装', 'Install Now')
                  : text('更新插件', 'Update Plugin')}
              </Button>
            )}
          </ServerChangeQuestion>
        )}
        {canSync && (
          <ServerChangeQuestion {...{ language }} agents={[agent]} onConfirm={sync.onClick}>
            {(onClick) => (
              <Button
                type={installer ? 'default' : 'primary'}
                data-action="agent-drawer-sync"
                {...sync}
                onClick={onClick}
              >
                {text('同步配置', 'Sync Config')}
              </Button>
            )}
          </ServerChangeQuestion>
        )}
      </div>
      {agent.pluginStatusMessage && (
        <div lang="zh-CN" data-plugin-status={agent.pluginStatus}>
          <Alert type={BANNER_TYPES[agent.pluginStatus]} title={agent.pluginStatusMessage} showIcon />
        </div>
      )}
      <AgentFacts agent={agent} connectionMode={connectionMode} isRemote={isRemote} language={language} />
      {result && <ResultAlert ok={result.ok} text={result.message} />}
      {result?.output && <pre className="kx-connect-agent__output">{result.output}</pre>}
      {agent.installCommand && (
        <InstallCommand command={agent.installCommand} apiKey={apiKey} language={language} />
      )}
    </div>
  );
}

/**
 * Puts the plug-in state in words for the card's heading. The switch has no default and the return
 * type is string, so under strict type checks a new status doesn't compile until it gets a title.
 */
function statusTitle(agent: AgentInfo, isRemote: boolean, language: InterfaceLanguage): string {
  const text = textIn(language);
  switch (agent.pluginStatus) {
    case 'not-installed':
      // Uses the same test as pluginActions, which keeps title and button in step: an
      // auto-connectable agent is told to install and gets the install button, another one is told
      // to sync and gets the sync button.
      return isAgentAutoConnectable(agent)
        ? text('未安装插件，需要安装', 'Plugin not installed — installation required')
        : text('尚未同步配置', 'Configuration not synced yet');
    case 'outdated':
      return isRemote
        ? text('远端插件版本落后，需要更新', 'Remote plugin is outdated — update required')
        : text('本地插件版本落后，需要更新', 'Local plugin is outdated — update required');
    case 'config-mismatch':
      return isRemote
        ? text(
            '远端配置与当前连接不一致，需要同步配置',
            'Remote configuration differs from current connection — sync required',
          )
        : text(
            '本地配置与当前连接不一致，需要同步配置',
            'Local configuration differs from current connection — sync required',
          );
    case 'unknown':
      return text('插件状态未知', "The plugin's state isn't known");
    case 'ready':
      return text('插件与配置均已就绪', 'Plugin and configuration are ready');
  }
}
