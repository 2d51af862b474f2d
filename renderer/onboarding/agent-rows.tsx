import { pluginVersionLabel } from '@renderer/agent-model/agent-status';
import { CardRow } from '@renderer/cards/card';
import { AgentAvatar } from '@renderer/icons/agent-avatar';
import { pickText } from '@renderer/language/pick-text';
import type { AgentInfo } from '@shared/agents';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Checkbox, Tag } from 'antd';
import { agentActionLabel, agentStateLabel, batchItemLabel, type TagLabel } from './agent-labels';
import type { ConnectAgentsStepProps } from './connect-agents-step';

const AVATAR_SIZE = 36;

export function DetectedAgentRow({
  agent,
  language,
  agentBatch,
  selectedAgentIds,
  isAnyBatchRunning,
  workingAgent,
  onToggleAgentSelected,
  onAgentAction,
}: ConnectAgentsStepProps & { agent: AgentInfo }) {
  const { id, name, initials, installMode, pluginStatusMessage, description } = agent;
  const version = pluginVersionLabel(agent, language);
  const batchItem = agentBatch?.items.find((item) => item.id === id);
  const batchLabel = batchItem && batchItemLabel(batchItem.status, language);
  const actionLabel = agentActionLabel(agent, language);
  const isSelectable = agent.detected && installMode !== 'manual';
  return (
    <CardRow
      data-agent-id={id}
      data-agent-installed="true"
      lead={
        <>
          {/* An empty place keeps the marks in one column. */}
          <span className="kx-row-check">
            {isSelectable && (
              <Checkbox
                aria-label={name}
                checked={selectedAgentIds.includes(id)}
                disabled={isAnyBatchRunning}
                onChange={(event) => onToggleAgentSelected(id, event.target.checked)}
              />
            )}
          </span>
          <AgentAvatar agentId={id} name={name} fallback={initials} size={AVATAR_SIZE} />
        </>
      }
      title={name}
      tags={
        <>
          <LabelTag {...agentStateLabel(agent, language)} />
          {version && <Tag>{version}</Tag>}
          {batchLabel && <LabelTag {...batchLabel} />}
        </>
      }
      note={pluginStatusMessage || description}
      actions={
        actionLabel && (
          <Button
            size="small"
            loading={workingAgent === id}
            disabled={isAnyBatchRunning || (workingAgent !== undefined && workingAgent !== id)}
            onClick={() => onAgentAction(agent)}
          >
            {actionLabel}
          </Button>
        )
      }
    />
  );
}

export function UndetectedAgentRow({ agent, language }: { agent: AgentInfo; language: InterfaceLanguage }) {
  const { id, name, initials, runtimeDetail, description } = agent;
  return (
    <CardRow
      data-agent-id={id}
      data-agent-installed="false"
      aria-disabled
      lead={
        <>
          <span className="kx-row-check" />
          <AgentAvatar agentId={id} name={name} fallback={initials} size={AVATAR_SIZE} dimmed />
        </>
      }
      title={name}
      tags={<Tag>{pickText(language, '未安装', 'Not Installed')}</Tag>}
      note={runtimeDetail.includes('残留') ? runtimeDetail : description}
      actions={<span>{pickText(language, '请先安装', 'Install first')}</span>}
    />
  );
}

const LabelTag = ({ text, colour }: TagLabel) => <Tag color={colour}>{text}</Tag>;
