/*
 * Lays out the active machine's agents: a header with a count and a rescan button, a failure
 * notice, the body, the foldable undetected agents and the last result. The body shows the first
 * case that applies: scanning, nothing because the failure notice already explains it, no list, no
 * detected agent, or the detected agents. The components here keep no state; they read it from the
 * props and answer through callbacks. Single installations and batches hold each other off through
 * workingAgent and isAnyBatchRunning.
 */
import { isAgentAutoConnectable } from '@renderer/agent-model/agent-lists';
import { ResultAlert } from '@renderer/components/actions/result-alert';
import { BatchProgressCard } from '@renderer/components/batch/batch-progress-card';
import { Card } from '@renderer/components/cards/card';
import { activeRemoteMachine } from '@renderer/components/machines/machine-entry';
import { ServerChangeQuestion } from '@renderer/components/machines/server-change-question';
import { UnreadMachine } from '@renderer/components/machines/unread-machine';
import { pickText, textIn } from '@renderer/language/pick-text';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { Button, Checkbox } from 'antd';
import { type ConnectAgentsStepProps, DetectedAgentRow, UndetectedAgentRow } from './agent-rows';
import { Notice } from './notice';
import { StepHeader } from './step-header';

/** The onboarding step that lists the active machine's agents and installs their plug-ins. */
export function ConnectAgentsStep(props: ConnectAgentsStepProps) {
  const { language, copy, agents, loadingAgents, feedback } = props;
  const { detectedAgents, undetectedAgents, isAnyBatchRunning, showAllAgents, failure } = props;
  const text = textIn(language);
  // Undefined without an active remote machine; the texts below then speak of the local one.
  const remote = activeRemoteMachine(props.machinesState)?.name;
  // Goes into the Chinese sentences, where a remote name needs a space on both sides and 本机 needs
  // none. A machine named lab gives '正在扫描 lab 工具…'. The English sentences use place or the bare
  // name.
  const machine = remote ? ` ${remote} ` : '本机';
  const place = remote ? `on ${remote}` : 'locally';
  // At 0 the batch card is drawn above the body, otherwise inside the detected agents' card. Batch
  // progress thus stays visible when a rescan finds no agent, without appearing twice.
  const found = detectedAgents.length;
  // True only for a scan with nothing to show yet. With 5 agents already listed, a rescan leaves
  // this false: the rows stay and the rescan button shows the loading state.
  const isScanning = loadingAgents && agents.length === 0;

  return (
    <>
      <StepHeader
        title={
          remote
            ? text(`接入 ${remote} 的 AI Agent`, `Connect AI Agents on ${remote}`)
            : copy.connectAgentsTitle
        }
        note={
          <>
            {isScanning
              ? text(
                  `正在扫描${machine}工具…`,
                  remote ? `Scanning tools on ${remote}…` : 'Scanning local tools…',
                )
              : !failure &&
                text(
                  `${machine}检测到 ${found} 个工具`,
                  `${found} ${found === 1 ? 'tool' : 'tools'} detected ${place}`,
                )}
            <Button
              type="text"
              size="small"
              loading={loadingAgents}
              disabled={isAnyBatchRunning}
              onClick={props.onRefreshAgents}
            >
              {text('重新扫描', 'Rescan')}
            </Button>
          </>
        }
      />
      {failure && (
        <UnreadMachine
          language={language}
          machinesState={props.machinesState}
          reason={failure}
          hasOldLists={agents.length > 0}
          isRetrying={loadingAgents}
          onRetry={props.onRefreshAgents}
        />
      )}
      {found === 0 && <AgentBatch {...props} />}
      {isScanning ? (
        <LoadingNote
          text={text(
            `正在扫描${machine}环境…`,
            remote ? `Scanning ${remote}…` : 'Scanning local environment…',
          )}
        />
      ) : failure && found === 0 ? null : agents.length === 0 ? (
        <Notice
          title={text(
            `暂未获取到${machine}的工具列表，请重新扫描。`,
            `Could not load ${remote ? `the tools on ${remote}` : 'local tools'} yet. Please rescan.`,
          )}
          action={
            <Button size="small" onClick={props.onRefreshAgents}>
              {text('重新扫描', 'Rescan')}
            </Button>
          }
        />
      ) : found === 0 ? (
        <Notice
          data-section="onboarding-no-detected-agents"
          title={text(`${machine}暂未检测到已安装的 Agent`, `No installed agents detected ${place}`)}
          note={text(
            '未安装的 Agent 不可选择或安装插件，可先跳过此步进入工作台；安装对应工具后再重新扫描接入。',
            'Uninstalled agents cannot be selected or installed. You can skip this step and connect them after installing.',
          )}
        />
      ) : (
        <DetectedAgents {...props} />
      )}
      {undetectedAgents.length > 0 && (
        <Card>
          <button
            type="button"
            className="kx-toggle"
            aria-expanded={showAllAgents}
            onClick={props.onToggleShowAllAgents}
          >
            {text(`未检测到 (${undetectedAgents.length})`, `Not Detected (${undetectedAgents.length})`)}
            <small>{showAllAgents ? text('收起 ▴', 'Collapse ▴') : text('展开 ▾', 'Expand ▾')}</small>
          </button>
          {showAllAgents && (
            <div className="kx-card-rows" data-section="onboarding-undetected-agents">
              {undetectedAgents.map((agent) => (
                <UndetectedAgentRow key={agent.id} agent={agent} language={language} />
              ))}
            </div>
          )}
        </Card>
      )}
      {feedback && <ResultAlert {...feedback} />}
    </>
  );
}

/**
 * The batch button's click handler comes from ServerChangeQuestion, which is given the full
 * records of the selected agents, and the installation starts from its onConfirm. The button is
 * disabled with nothing selected or while a single agent is being worked on.
 */
function DetectedAgents(props: ConnectAgentsStepProps) {
  const { language, detectedAgents, defaultSelectableAgentIds, selectedAgentIds, isAnyBatchRunning } = props;
  const count = selectedAgentIds.length;
  // When all agents are connected, they can still be selected for reinstalling.
  const selectable = defaultSelectableAgentIds.length
    ? defaultSelectableAgentIds
    : detectedAgents.filter(isAgentAutoConnectable).map(({ id }) => id);
  // every() is true for an empty list, so without the count check the box would be ticked with
  // nothing to select. If a and b are selectable, selecting a alone gives the half-ticked state,
  // while a, b and c count as all. Ticking the box hands over selectable as the whole new
  // selection, so going from a and c yields a and b.
  const isAllSelected = count > 0 && selectable.every((id) => selectedAgentIds.includes(id));
  return (
    <Card
      title={
        <Checkbox
          checked={isAllSelected}
          indeterminate={count > 0 && !isAllSelected}
          disabled={isAnyBatchRunning}
          onChange={(event) => props.onSelectAgentIds(event.target.checked ? selectable : [])}
        >
          {pickText(language, `已选 ${count} 个`, `${count} selected`)}
        </Checkbox>
      }
      actions={
        <ServerChangeQuestion
          language={language}
          agents={detectedAgents.filter(({ id }) => selectedAgentIds.includes(id))}
          onConfirm={props.onBatchInstallAgents}
        >
          {(onClick) => (
            <Button
              type="primary"
              size="small"
              loading={isAnyBatchRunning}
              disabled={count === 0 || props.workingAgent !== undefined}
              data-action="onboarding-batch-connect"
              onClick={onClick}
            >
              {pickText(language, `一键接入选中 (${count})`, `Connect Selected (${count})`)}
            </Button>
          )}
        </ServerChangeQuestion>
      }
    >
      <AgentBatch {...props} />
      {detectedAgents.map((agent) => (
        <DetectedAgentRow key={agent.id} agent={agent} {...props} />
      ))}
    </Card>
  );
}

/**
 * The retry handler is withheld while a single agent is being worked on, so that a retry isn't
 * started on top of that work.
 */
function AgentBatch({ language, agentBatch, workingAgent, ...props }: ConnectAgentsStepProps) {
  // The snapshot alone decides this, so a finished batch keeps its card for as long as the
  // snapshot is passed in.
  if (!agentBatch) return null;
  return (
    <BatchProgressCard
      title={pickText(language, '批量接入 Agent', 'Batch Connect Agents')}
      snapshot={agentBatch}
      onCancel={props.onCancelAgentBatch}
      onRetryFailed={workingAgent ? undefined : props.onRetryFailedAgents}
    />
  );
}
