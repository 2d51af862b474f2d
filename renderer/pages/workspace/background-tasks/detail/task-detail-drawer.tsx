import './task-detail.css';
import { OpenLinkIcon, RefreshIcon, StopIcon } from '@renderer/components/icons/line-icons';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { Button, Drawer } from 'antd';
import { useState } from 'react';
import { LoadFailure } from '../load-failure';
import { isActiveTaskStatus, retryUri, taskResourceKey } from '../model/background-task';
import type { TaskActions } from '../use-task-actions';
import { useTaskDetail } from '../use-task-queries';
import { TaskDetail } from './task-detail';

interface TaskDetailDrawerProps {
  /** Undefined closes the drawer. */
  taskId: string | undefined;
  scopeKey: string;
  actions: TaskActions;
  language: InterfaceLanguage;
  onClose(): void;
  onOpenResource(uri: string): void;
}

export function TaskDetailDrawer({
  taskId,
  scopeKey,
  actions,
  language,
  onClose,
  onOpenResource,
}: TaskDetailDrawerProps) {
  const text = textIn(language);
  // The task stays on screen while the drawer slides out.
  const [shownTaskId, setShownTaskId] = useState(taskId);
  if (taskId !== undefined && taskId !== shownTaskId) setShownTaskId(taskId);
  const { data: task, error, refetch } = useTaskDetail(scopeKey, shownTaskId);
  const resource = task && taskResourceKey(task);

  const footer = (
    <div className="kx-task-drawer__footer">
      {resource?.startsWith('halvet://') && (
        <Button icon={<OpenLinkIcon size={14} />} onClick={() => onOpenResource(resource)}>
          {text('在工作台中打开', 'Open in Workspace')}
        </Button>
      )}
      {task && retryUri(task) && (
        <Button
          type="primary"
          icon={<RefreshIcon size={14} />}
          {...actions.button(task, 'retry')}
          onClick={() => actions.retry(task, text('重试失败', 'Retry failed'))}
        >
          {text('重新发起', 'Retry')}
        </Button>
      )}
      {task && isActiveTaskStatus(task.status) && (
        <Button
          danger
          icon={<StopIcon size={14} />}
          {...actions.button(task, 'cancel')}
          onClick={() => actions.cancel(task, text('取消失败', 'Cancel failed'))}
        >
          {text('取消任务', 'Cancel Task')}
        </Button>
      )}
      <Button type="text" onClick={onClose}>
        {text('关闭', 'Close')}
      </Button>
    </div>
  );

  return (
    <Drawer
      open={taskId !== undefined}
      size={620}
      destroyOnHidden
      closable={{ placement: 'end' }}
      title={
        <>
          {text('任务详情', 'Task Details')}
          <code className="kx-task-drawer__id">{shownTaskId}</code>
        </>
      }
      footer={footer}
      afterOpenChange={() => setShownTaskId(taskId)}
      onClose={onClose}
    >
      {task ? (
        <TaskDetail task={task} language={language} />
      ) : error ? (
        <LoadFailure
          title={text('任务详情加载失败', 'Failed to load task details')}
          error={error}
          language={language}
          onRetry={refetch}
        />
      ) : (
        <LoadingNote text={text('正在加载任务详情…', 'Loading task details…')} />
      )}
    </Drawer>
  );
}
