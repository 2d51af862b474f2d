import { useNotices } from '@renderer/components/actions/notices';
import { CheckIcon, CopyIcon } from '@renderer/components/icons/line-icons';
import { countOf } from '@renderer/language/count-of';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useCopy } from '@ui-base/copying/use-copy';
import type { BackgroundTask, TaskExecutionEvent } from '@workspace-ui/server/tasks';
import { Button, Tag } from 'antd';
import type { ReactNode } from 'react';
import { hasTaskDetail, retryUri, taskResourceKey } from '../model/background-task';
import {
  formatTaskResult,
  repeatHint,
  taskEventMessage,
  taskStatusLabel,
  taskTypeLabel,
} from '../model/task-labels';
import { taskStageSteps } from '../model/task-stages';
import {
  formatTaskTime,
  processingTimeLabel,
  queueWaitLabel,
  taskDurationLabel,
  taskEventTime,
} from '../model/task-times';
import { STATUS_COLORS, StageStateIcon, TaskStatusTag } from '../task-marks';

interface TaskDetailProps {
  task: BackgroundTask;
  language: InterfaceLanguage;
}

/** These stages only repeat the status. */
const STATUS_STAGES = ['', 'completed', 'failed', 'pending', 'running', 'unknown'];
const COPIED_MS = 1800;

export function TaskDetail({ task, language }: TaskDetailProps) {
  const text = textIn(language);
  const events = task.execution_events?.events ?? [];
  const hint = task.status === 'failed' && !retryUri(task) && repeatHint(task.task_type, language);
  return (
    <div className="kx-task-detail">
      <TaskFacts task={task} language={language} />
      <TaskSteps task={task} language={language} />
      {(task.error || hint) && (
        <section>
          <h3>{text('失败原因', 'Error')}</h3>
          {task.error && <pre className="kx-task-detail__error">{task.error}</pre>}
          {hint && <p className="kx-task-center__hint">{hint}</p>}
        </section>
      )}
      {events.length > 0 && <TaskEvents events={events} language={language} />}
      {hasTaskDetail(task.result) && (
        <details>
          <summary>{text('查看执行结果明细（JSON）', 'Execution Result Details (JSON)')}</summary>
          <pre>{formatTaskResult(task.result)}</pre>
        </details>
      )}
    </div>
  );
}

function TaskFacts({ task, language }: TaskDetailProps) {
  const text = textIn(language);
  const { copied, copy } = useTaskCopy(language);
  const resource = taskResourceKey(task);
  const stage = task.stage?.trim() ?? '';
  const copyLabel = copied ? text('已复制', 'Copied') : text('复制资源标识', 'Copy resource ID');
  const notRecorded = text('未记录', 'N/A');
  return (
    <dl className="kx-task-detail__facts">
      <Fact label={text('任务状态', 'Status')}>
        <TaskStatusTag status={task.status} language={language} />
      </Fact>
      <Fact label={text('任务类型', 'Type')}>{taskTypeLabel(task.task_type, language)}</Fact>
      <Fact label={text('当前阶段', 'Current Stage')}>{STATUS_STAGES.includes(stage) ? '-' : stage}</Fact>
      <Fact label={text('关联资源', 'Resource')} wide>
        <code>{resource ?? '-'}</code>
        {resource && (
          <Tooltip content={copyLabel}>
            <Button
              size="small"
              type="text"
              aria-label={copyLabel}
              icon={copied ? <CheckIcon size={14} /> : <CopyIcon size={14} />}
              onClick={() => copy(resource)}
            />
          </Tooltip>
        )}
      </Fact>
      <Fact label={text('总耗时（含排队）', 'Total Duration')}>
        <code>{taskDurationLabel(task)}</code>
      </Fact>
      <Fact label={text('处理耗时', 'Processing Time')}>
        <code>{processingTimeLabel(task) ?? notRecorded}</code>
      </Fact>
      <Fact label={text('等待耗时', 'Waiting Time')}>
        <code>{queueWaitLabel(task) ?? notRecorded}</code>
      </Fact>
      <Fact label={text('创建时间', 'Created At')}>
        <code>{formatTaskTime(task, 'created')}</code>
      </Fact>
      <Fact label={text('更新时间', 'Updated At')}>
        <code>{formatTaskTime(task, 'updated')}</code>
      </Fact>
    </dl>
  );
}

function Fact({ label, wide, children }: { label: string; wide?: boolean; children: ReactNode }) {
  return (
    <div data-wide={wide}>
      <dt>{label}</dt>
      <dd>{children}</dd>
    </div>
  );
}

function TaskSteps({ task, language }: TaskDetailProps) {
  const text = textIn(language);
  return (
    <section>
      <h3>{text('执行步骤', 'Execution Steps')}</h3>
      <ol>
        {taskStageSteps(task, language).map(({ name, state, count }, index) => (
          <li key={name}>
            <StageStateIcon state={state} language={language} />
            <span className="kx-task-detail__line">{`${index + 1}. ${name}`}</span>
            {count !== undefined && <small>{text(`${count} 项`, countOf(count, 'item'))}</small>}
            <Tag color={STATUS_COLORS[state]}>
              {state === 'completed' ? text('已完成', 'Done') : taskStatusLabel(state, language)}
            </Tag>
          </li>
        ))}
      </ol>
    </section>
  );
}

function TaskEvents({ events, language }: { events: TaskExecutionEvent[]; language: InterfaceLanguage }) {
  const text = textIn(language);
  const { copied, copy } = useTaskCopy(language);
  return (
    <section>
      <header>
        <h3>{text(`执行日志（${events.length}）`, `Execution Events (${events.length})`)}</h3>
        <Button
          size="small"
          type="text"
          icon={copied ? <CheckIcon size={14} /> : <CopyIcon size={14} />}
          onClick={() => copy(JSON.stringify(events, null, 2))}
        >
          {copied ? text('已复制', 'Copied') : text('复制日志', 'Copy Events')}
        </Button>
      </header>
      <ol>
        {events.map((event, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: events have no id and are only appended
          <li key={index}>
            <span className="kx-task-detail__line">{taskEventMessage(event, language)}</span>
            <small>{taskEventTime(event)}</small>
          </li>
        ))}
      </ol>
    </section>
  );
}

function useTaskCopy(language: InterfaceLanguage) {
  const { toast } = useNotices();
  const { copied, copy } = useCopy(COPIED_MS);
  return {
    copied,
    async copy(content: string) {
      if (!(await copy(content))) toast('error', textIn(language)('复制失败', 'Failed to copy'));
    },
  };
}
