import './background-task-center.css';
import { BackIcon } from '@renderer/components/icons/line-icons';
import { TurningRefreshIcon } from '@renderer/components/icons/turning-refresh-icon';
import { textIn } from '@renderer/language/pick-text';
import type { WorkspaceSnapshot } from '@shared/connections';
import type { InterfaceLanguage } from '@shared/preferences';
import { LoadingNote } from '@ui-base/controls/primitives/loading-note';
import { EmptyState } from '@workspace-ui/components/error-content/empty-state';
import { NotUpdatedLine } from '@workspace-ui/components/error-content/not-updated-line';
import type { BackgroundTask } from '@workspace-ui/server/tasks';
import { Button, Tag } from 'antd';
import { useState } from 'react';
import { scopeKeyOf } from '../workspace-scope';
import { TaskDetailDrawer } from './detail/task-detail-drawer';
import { TaskFigures } from './list/task-figures';
import { hasFilters, NO_FILTERS, TaskFilterBar } from './list/task-filter-bar';
import { TaskTable } from './list/task-table';
import { LoadFailure } from './load-failure';
import { dedupeTasks, taskKpis } from './model/task-list';
import { useTaskActions } from './use-task-actions';
import { useReloadTasks, useTaskList } from './use-task-queries';

export interface BackgroundTaskCenterProps {
  snapshot: WorkspaceSnapshot;
  language: InterfaceLanguage;
  onOpenResource(uri: string): void;
  onClose(): void;
}

const allTasks = (tasks: BackgroundTask[]) => tasks;

/** Lists the server's recent tasks. Give it the scope as its key, so that no task of an earlier scope stays. */
export function BackgroundTaskCenter({
  snapshot,
  language,
  onOpenResource,
  onClose,
}: BackgroundTaskCenterProps) {
  const text = textIn(language);
  const scopeKey = scopeKeyOf(snapshot);
  const [filters, setFilters] = useState(NO_FILTERS);
  const [newestOnly, setNewestOnly] = useState(true);
  const [selectedTaskId, setSelectedTaskId] = useState<string>();
  const { query, reload } = useTaskList(scopeKey, filters, newestOnly ? dedupeTasks : allTasks);
  const { data: tasks, error } = query;
  const actions = useTaskActions(language, useReloadTasks(scopeKey));
  const kpis = taskKpis(tasks ?? []);
  const activeCount = kpis.running + kpis.pending;

  return (
    <section className="kx-task-center" data-section="desktop-background-tasks">
      <header className="kx-task-center__header">
        <Button autoFocus size="small" type="text" icon={<BackIcon size={14} />} onClick={onClose}>
          {text('返回', 'Back')}
        </Button>
        <h1>{text('任务中心', 'Background Tasks')}</h1>
        {activeCount > 0 && (
          <Tag color="blue">{text(`${activeCount} 个处理中`, `${activeCount} active`)}</Tag>
        )}
        <p className="kx-task-center__hint">
          {text(
            '查看添加资源、抽取记忆、导入技能与重建索引等后台异步任务状态。',
            'Monitor asynchronous background tasks including resource imports, memory extraction, skills, and reindexing.',
          )}
        </p>
        <Button size="small" icon={<TurningRefreshIcon isTurning={query.isRefetching} />} onClick={reload}>
          {text('刷新', 'Refresh')}
        </Button>
      </header>
      <TaskFigures kpis={kpis} isKnown={tasks !== undefined} language={language} />
      <TaskFilterBar
        filters={filters}
        newestOnly={newestOnly}
        shownCount={tasks?.length}
        language={language}
        onFiltersChange={setFilters}
        onNewestOnlyChange={setNewestOnly}
      />
      <NotUpdatedLine query={query} />
      <div className="kx-task-center__list">
        {tasks?.length ? (
          <TaskTable
            tasks={tasks}
            actions={actions}
            language={language}
            onOpenResource={onOpenResource}
            onShowTask={setSelectedTaskId}
          />
        ) : error ? (
          <LoadFailure
            title={text('后台任务加载失败', 'Failed to load tasks')}
            error={error}
            language={language}
            onRetry={reload}
          />
        ) : tasks ? (
          <NoTasks isFiltered={hasFilters(filters)} language={language} />
        ) : (
          <LoadingNote text={text('正在加载后台任务…', 'Loading background tasks…')} />
        )}
      </div>
      <TaskDetailDrawer
        taskId={selectedTaskId}
        scopeKey={scopeKey}
        actions={actions}
        language={language}
        onClose={() => setSelectedTaskId(undefined)}
        onOpenResource={onOpenResource}
      />
    </section>
  );
}

function NoTasks({ isFiltered, language }: { isFiltered: boolean; language: InterfaceLanguage }) {
  const text = textIn(language);
  return isFiltered ? (
    <EmptyState
      illustration="folder"
      title={text('没有匹配的后台任务', 'No matching tasks')}
      description={text(
        '可以调整或清除上方筛选条件后重新查看。',
        'Try adjusting or clearing the filters above.',
      )}
    />
  ) : (
    <EmptyState
      illustration="folder"
      title={text('暂无后台任务', 'No background tasks yet')}
      description={text(
        '当你添加资源、提交会话抽取记忆或导入技能后，后台异步任务会显示在这里。',
        'Async tasks will appear here when you import resources, extract memories, or install skills.',
      )}
    />
  );
}
