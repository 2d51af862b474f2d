/*
 * Renders one agent as a list row, in a full form for detected agents and a dimmed one without
 * controls for the others. The detected row gets its tags and button text from the label
 * functions, reports ticks and confirmed actions through callbacks, and keeps no state of its own.
 * It takes the whole step's props, so the parent can spread them unchanged and add just the agent.
 */
import { pluginVersionLabel } from '@renderer/agent-model/agent-status';
import { CardRow } from '@renderer/components/cards/card';
import { AgentAvatar } from '@renderer/components/icons/agent-avatar';
import { ServerChangeQuestion } from '@renderer/components/machines/server-change-question';
import type { AppCopy } from '@renderer/language/app-copy';
import { pickText } from '@renderer/language/pick-text';
import type { ActionOutcome } from '@renderer/state/action-outcome';
import type { AgentInfo } from '@shared/agents';
import type { BatchSnapshot } from '@shared/batch';
import type { MachinesState } from '@shared/machines';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Checkbox, Tag } from 'antd';
import { agentActionLabel, agentStateLabel, batchItemLabel, type TagLabel } from './agent-labels';
import type { useAgentConnection } from './use-agent-connection';

/**
 * Takes in whatever the connection hook returns, so a value added there reaches the step and its
 * rows without being listed here.
 */
export interface ConnectAgentsStepProps extends ReturnType<typeof useAgentConnection> {
  language: InterfaceLanguage;
  copy: AppCopy;
  agents: AgentInfo[];
  loadingAgents: boolean;
  machinesState: MachinesState;
  /** Why the machine's agents can't be read now. */
  failure: string | undefined;
  agentBatch: BatchSnapshot | null;
  feedback: ActionOutcome | undefined;
  onCancelAgentBatch: () => void;
}

const AVATAR_SIZE = 36;

/**
 * The checkbox and the button are locked while a batch runs. While a single agent is being worked
 * on, its own button shows the loading state and those of the other rows are disabled, so that two
 * actions don't overlap.
 */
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
  // Undefined when there is no batch or the agent isn't in it, null while it is queued. The tag is
  // also dropped when it repeats the state tag: in English a success reads 'Connected' in both, so
  // one is shown, but in Chinese 本次已接入 differs from 已接入 and both appear.
  const batchLabel = batchItem && batchItemLabel(batchItem.status, language);
  const state = agentStateLabel(agent, language);
  const actionLabel = agentActionLabel(agent, language);
  // A manual agent gets no checkbox, so it can't be ticked for a batch from its row.
  const isSelectable = agent.detected && installMode !== 'manual';
  return (
    <CardRow
      data-agent-id={id}
      data-agent-installed="true"
      lead={
        <>
          {/* An empty placeholder keeps the icons aligned. */}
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
          <LabelTag {...state} />
          {version && <Tag>{version}</Tag>}
          {batchLabel && batchLabel.text !== state.text && <LabelTag {...batchLabel} />}
        </>
      }
      note={pluginStatusMessage || description}
      actions={
        actionLabel && (
          <ServerChangeQuestion
            language={language}
            agents={installMode === 'manual' ? [] : [agent]}
            onConfirm={() => onAgentAction(agent)}
          >
            {(onClick) => (
              <Button
                size="small"
                loading={workingAgent === id}
                disabled={isAnyBatchRunning || (workingAgent !== undefined && workingAgent !== id)}
                onClick={onClick}
              >
                {actionLabel}
              </Button>
            )}
          </ServerChangeQuestion>
        )
      }
    />
  );
}

/**
 * The note is the description unless the runtime detail contains 残留 (leftovers). The match is on
 * Chinese text in either interface language, so rewording that detail at its source would bring
 * the description back without an error.
 */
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

/**
 * Without a colour, Ant Design draws its neutral default tag.
 */
const LabelTag = ({ text, colour }: TagLabel) => <Tag color={colour}>{text}</Tag>;
