import { ChevronIcon, RefreshIcon, StopIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { MiddleEllipsisPath } from '@workspace-ui/components/middle-ellipsis-path/middle-ellipsis-path';
import { ResourceLink } from '@workspace-ui/components/resource-link/resource-link';
import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { Button } from 'antd';
import { Fragment } from 'react';
import { isActiveTaskStatus, retryUri, taskResourceKey } from '../model/background-task';
import { taskPipeline } from '../model/task-stages';
import { processingTimeLabel, taskDurationLabel } from '../model/task-times';
import { StageStateIcon } from '../task-marks';
import type { TaskActions } from '../use-task-actions';

interface CellProps {
  task: BackgroundTask;
  language: InterfaceLanguage;
}

export function ResourceCell({
  task,
  onOpenResource,
}: {
  task: BackgroundTask;
  onOpenResource(uri: string): void;
}) {
  const resource = taskResourceKey(task);
  if (!resource) return '-';
  return resource.startsWith('halvet://') ? (
    <ResourceLink className="kx-task-table__resource" uri={resource} onOpenUri={onOpenResource}>
      <MiddleEllipsisPath value={resource} focusable={false} />
    </ResourceLink>
  ) : (
    <Tooltip content={resource}>
      <span className="kx-task-table__resource">{resource}</span>
    </Tooltip>
  );
}

export function PipelineCell({ task, language }: CellProps) {
  return (
    <div className="kx-task-table__pipeline">
      {taskPipeline(task, language).map((group, index) => (
        <Fragment key={group[0]?.name}>
          {index > 0 && <ChevronIcon size={12} />}
          <span className="kx-task-table__group">
            {group.map(({ name, state }) => (
              <Fragment key={name}>
                <StageStateIcon state={state} language={language} />
                {name}
              </Fragment>
            ))}
          </span>
        </Fragment>
      ))}
    </div>
  );
}

export function DurationCell({ task, language }: CellProps) {
  const processing = processingTimeLabel(task);
  const total = taskDurationLabel(task);
  return (
    <>
      {processing ?? total}
      {processing && total !== '-' && (
        <div className="kx-task-center__hint">{textIn(language)(`总计 ${total}`, `Total ${total}`)}</div>
      )}
    </>
  );
}

export function ActionsCell({
  task,
  language,
  actions,
  onShow,
}: CellProps & { actions: TaskActions; onShow(): void }) {
  if (!task.task_id) return null;
  const text = textIn(language);
  const retryLabel = text('重新发起任务', 'Retry Task');
  const cancelLabel = text('取消任务', 'Cancel Task');
  return (
    <div className="kx-task-table__actions">
      {retryUri(task) && (
        <Tooltip content={retryLabel}>
          <Button
            size="small"
            type="text"
            aria-label={retryLabel}
            icon={<RefreshIcon size={14} />}
            {...actions.button(task, 'retry')}
            onClick={() => actions.retry(task, text('重新发起失败', 'Retry failed'))}
          />
        </Tooltip>
      )}
      {isActiveTaskStatus(task.status) && (
        <Tooltip content={cancelLabel}>
          <Button
            size="small"
            type="text"
            danger
            aria-label={cancelLabel}
            icon={<StopIcon size={14} />}
            {...actions.button(task, 'cancel')}
            onClick={() => actions.cancel(task, text('取消任务失败', 'Cancel failed'))}
          />
        </Tooltip>
      )}
      <Button size="small" type="link" onClick={onShow}>
        {text('详情', 'Details')}
      </Button>
    </div>
  );
}
