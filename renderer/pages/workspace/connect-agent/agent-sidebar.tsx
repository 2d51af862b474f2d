/*
 * Lists the agents as buttons in two groups, the present ones first and the absent ones under a
 * heading with their count. A click on a present agent reports its id through onSelect; the
 * selection itself lives in the parent and comes back as selectedId. Absent agents are disabled
 * and carry a tooltip with the reason. AgentName is shared by both groups, while StatusDot marks
 * just the present ones.
 */
import '@ui-base/theme/selection-bar.css';
import { isAgentPresent, isLeftoverAgent } from '@renderer/agent-model/agent-lists';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { textIn } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { OverflowTooltip } from '@workspace-ui/components/error-content/overflow-tooltip';

interface AgentSidebarProps {
  agents: AgentInfo[];
  /**
   * An id that matches no present agent, such as the empty string, leaves each row unpressed.
   */
  selectedId: string;
  isRemote: boolean;
  language: InterfaceLanguage;
  onSelect(agentId: string): void;
}

/** Lists the installed agents, followed by the others, which can't be selected. */
export function AgentSidebar({ agents, selectedId, isRemote, language, onSelect }: AgentSidebarProps) {
  const text = textIn(language);
  // Filtering keeps the incoming order within each group, so the parent's sorting carries over. An
  // empty group also drops its heading.
  const absent = agents.filter((agent) => !isAgentPresent(agent));
  // Used for absent agents, except leftover ones, whose own runtimeDetail explains their state
  // better than a general hint. The tooltip wraps the list item because a disabled button can't be
  // relied on for pointer events.
  const absentHint = isRemote
    ? text('远端未安装此 Agent，请先安装后再接入', 'Not installed remotely. Install it first to connect.')
    : text('本机未安装此 Agent，请先安装后再接入', 'Not installed locally. Install it first to connect.');
  return (
    <ul className="kx-connect-agent__agents">
      {agents.filter(isAgentPresent).map((agent) => (
        <li key={agent.id}>
          <button
            type="button"
            className="kx-connect-agent__agent kx-selection-row kx-selection-bar"
            data-agent-item={agent.id}
            data-agent-installed="true"
            aria-pressed={agent.id === selectedId}
            onClick={() => onSelect(agent.id)}
          >
            <AgentName agent={agent} />
            <StatusDot agent={agent} language={language} />
          </button>
        </li>
      ))}
      {absent.length > 0 && (
        <li className="kx-connect-agent__group" aria-hidden="true">
          {text('未安装', 'Not Installed')} ({absent.length})
        </li>
      )}
      {absent.map((agent) => (
        <Tooltip
          key={agent.id}
          placement="right"
          content={isLeftoverAgent(agent) ? agent.runtimeDetail : absentHint}
        >
          <li>
            <button
              type="button"
              className="kx-connect-agent__agent kx-selection-row kx-selection-bar"
              data-agent-item={agent.id}
              data-agent-installed="false"
              aria-disabled
              disabled
            >
              <AgentName agent={agent} />
              <span className="kx-connect-agent__badge">{text('未安装', 'Not installed')}</span>
            </button>
          </li>
        </Tooltip>
      ))}
    </ul>
  );
}

/**
 * Dims the avatar by the same isAgentPresent test that splits the list, so the look of a row
 * agrees with its group. The avatar's own tooltip is off, as the name stands beside it and rows
 * may have a tooltip already.
 */
function AgentName({ agent }: { agent: AgentInfo }) {
  return (
    <>
      <AgentAvatar
        agentId={agent.id}
        name={agent.name}
        fallback={agent.initials}
        size={18}
        dimmed={!isAgentPresent(agent)}
        showTooltip={false}
      />
      <OverflowTooltip className="kx-connect-agent__name">{agent.name}</OverflowTooltip>
    </>
  );
}

function StatusDot({ agent, language }: { agent: AgentInfo; language: InterfaceLanguage }) {
  const text = textIn(language);
  // A problem state outranks the connected flag: a connected agent with an outdated plug-in gets
  // the warning tone.
  const needsAttention = ['outdated', 'config-mismatch', 'unknown'].includes(agent.pluginStatus);
  // Without a problem or a connection there is nothing to signal, as with an agent whose plug-in
  // isn't installed.
  if (!needsAttention && !agent.connected) return null;
  // The same words serve as tooltip and as accessible name, since a coloured dot alone says
  // nothing to a screen reader. An empty status message falls back to the general text as well as
  // a missing one.
  const meaning = needsAttention
    ? agent.pluginStatusMessage || text('需要更新或同步', 'Update or sync required')
    : text('已接入且一致', 'Connected & synced');
  return (
    <Tooltip placement="right" content={meaning}>
      <span
        className="kx-connect-agent__dot"
        role="img"
        aria-label={meaning}
        data-tone={needsAttention ? 'warning' : 'success'}
      />
    </Tooltip>
  );
}
