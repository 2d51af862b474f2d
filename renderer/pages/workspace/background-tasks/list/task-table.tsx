import './task-table.css';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { Table, type TableColumnsType, Tag } from 'antd';
import type { MouseEvent } from 'react';
import { taskTypeColor, taskTypeLabel } from '../model/task-labels';
import { taskProgressPercent } from '../model/task-stages';
import { formatTaskTime } from '../model/task-times';
import { TaskStatusTag } from '../task-marks';
import type { TaskActions } from '../use-task-actions';
import { ActionsCell, DurationCell, PipelineCell, ResourceCell } from './task-cells';

interface TaskTableProps {
  tasks: readonly BackgroundTask[];
  actions: TaskActions;
  language: InterfaceLanguage;
  onOpenResource(uri: string): void;
  onShowTask(taskId: string | undefined): void;
}

const PAGE_SIZE = 20;

export function TaskTable({ tasks, actions, language, onOpenResource, onShowTask }: TaskTableProps) {
  const text = textIn(language);
  const isEnglish = language === 'en-US';
  const columns: TableColumnsType<BackgroundTask> = [
    {
      title: text('任务类型', 'Type'),
      width: isEnglish ? 140 : 116,
      render: (_, task) => (
        <Tag color={taskTypeColor(task.task_type)}>{taskTypeLabel(task.task_type, language)}</Tag>
      ),
    },
    {
      title: text('关联资源 / 对象', 'Resource'),
      render: (_, task) => <ResourceCell task={task} onOpenResource={onOpenResource} />,
    },
    {
      title: text('处理进度', 'Pipeline'),
      width: isEnglish ? 284 : 192,
      render: (_, task) => <PipelineCell task={task} language={language} />,
    },
    {
      title: text('状态', 'Status'),
      width: isEnglish ? 128 : 116,
      render: (_, task) => (
        <TaskStatusTag status={task.status} percent={taskProgressPercent(task)} language={language} />
      ),
    },
    {
      title: text('耗时', 'Duration'),
      width: isEnglish ? 104 : 96,
      align: 'right',
      render: (_, task) => <DurationCell task={task} language={language} />,
    },
    { title: text('创建时间', 'Created At'), width: 156, render: (_, task) => formatTaskTime(task) },
    {
      title: text('操作', 'Actions'),
      width: isEnglish ? 108 : 88,
      align: 'right',
      fixed: 'right',
      render: (_, task) => (
        <ActionsCell
          task={task}
          language={language}
          actions={actions}
          onShow={() => onShowTask(task.task_id)}
        />
      ),
    },
  ];
  return (
    <Table
      className="kx-task-table"
      size="small"
      tableLayout="fixed"
      scroll={{ x: isEnglish ? 1200 : 1060 }}
      columns={columns}
      dataSource={tasks}
      rowKey={(task) => task.task_id ?? `anon-${tasks.indexOf(task)}`}
      pagination={
        tasks.length > PAGE_SIZE && {
          defaultPageSize: PAGE_SIZE,
          pageSizeOptions: [PAGE_SIZE, 50, 100],
          showSizeChanger: true,
          showTotal: (total) => text(`共 ${total} 条`, `${total} in total`),
        }
      }
      onRow={(task) => ({
        onClick: (event) => {
          if (!isOnControl(event)) onShowTask(task.task_id);
        },
      })}
    />
  );
}

const isOnControl = ({ target }: MouseEvent) =>
  (target as Element).closest('a, .kx-task-table__actions') !== null;
