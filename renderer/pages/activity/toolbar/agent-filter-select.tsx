import { pickText } from '@renderer/language/pick-text';
import type { ActivityPageProps } from '@renderer/pages/page-props';
import { agentDisplayName } from '@shared/agent-names';
import { Select } from 'antd';
import { agentFilterOptions } from './agent-filter';

interface AgentFilterSelectProps
  extends Pick<ActivityPageProps, 'agents' | 'language' | 'sessionAgentFilter' | 'sessionCountsByAgent'> {
  onSelectAgentFilter: (agentId: string) => void;
}

export function AgentFilterSelect({
  agents,
  language,
  onSelectAgentFilter,
  sessionAgentFilter,
  sessionCountsByAgent,
}: AgentFilterSelectProps) {
  const { options, showFilter } = agentFilterOptions(sessionCountsByAgent, sessionAgentFilter);
  if (!showFilter) return null;
  const nameOf = (id: string) => agentDisplayName(id, agents.find((agent) => agent.id === id)?.name);
  const all = pickText(language, '全部 Agent', 'All Agents');
  return (
    <Select
      className="kx-agent-filter"
      size="small"
      aria-label={all}
      popupMatchSelectWidth={false}
      value={sessionAgentFilter}
      options={[
        { value: 'all', label: all },
        ...options.map(([id, count]) => ({ value: id, label: `${nameOf(id)} (${count})` })),
      ]}
      onChange={onSelectAgentFilter}
    />
  );
}
