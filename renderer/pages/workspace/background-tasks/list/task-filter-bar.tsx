import { countOf } from '@renderer/language/count-of';
import { textIn } from '@renderer/language/pick-text';
import type { InterfaceLanguage } from '@shared/preferences';
import { Button, Select } from 'antd';
import { TASK_STATUS_FILTERS, TASK_TYPE_FILTERS } from '../model/background-task';
import { FAILED_LIMIT, RECENT_LIMIT } from '../model/list-recent-and-active';
import { taskStatusLabel, taskTypeLabel } from '../model/task-labels';

export interface TaskFilters {
  taskType: string;
  status: string;
}

interface TaskFilterBarProps {
  filters: TaskFilters;
  newestOnly: boolean;
  /** Undefined until a list has arrived. */
  shownCount: number | undefined;
  language: InterfaceLanguage;
  onFiltersChange(filters: TaskFilters): void;
  onNewestOnlyChange(newestOnly: boolean): void;
}

export const NO_FILTERS: TaskFilters = { taskType: 'all', status: 'all' };

export const hasFilters = ({ taskType, status }: TaskFilters): boolean =>
  taskType !== 'all' || status !== 'all';

export function TaskFilterBar({
  filters,
  newestOnly,
  shownCount,
  language,
  onFiltersChange,
  onNewestOnlyChange,
}: TaskFilterBarProps) {
  const text = textIn(language);
  return (
    <div className="kx-task-center__filters">
      <Select
        size="small"
        aria-label={text('任务类型', 'Type')}
        popupMatchSelectWidth={false}
        value={filters.taskType}
        options={[
          { value: 'all', label: text('全部任务类型', 'All Task Types') },
          ...TASK_TYPE_FILTERS.map((value) => ({ value, label: taskTypeLabel(value, language) })),
        ]}
        onChange={(taskType) => onFiltersChange({ ...filters, taskType })}
      />
      <Select
        size="small"
        aria-label={text('状态', 'Status')}
        popupMatchSelectWidth={false}
        value={filters.status}
        options={[
          { value: 'all', label: text('全部状态', 'All Statuses') },
          ...TASK_STATUS_FILTERS.map((value) => ({ value, label: taskStatusLabel(value, language) })),
        ]}
        onChange={(status) => onFiltersChange({ ...filters, status })}
      />
      <Button
        size="small"
        color="default"
        variant={newestOnly ? 'filled' : 'outlined'}
        onClick={() => onNewestOnlyChange(!newestOnly)}
      >
        {newestOnly ? text('按资源合并（最新）', 'Latest per Resource') : text('显示全部记录', 'All Records')}
      </Button>
      {hasFilters(filters) && (
        <Button size="small" type="text" onClick={() => onFiltersChange(NO_FILTERS)}>
          {text('清除筛选', 'Clear Filters')}
        </Button>
      )}
      {shownCount !== undefined && (
        <span className="kx-task-center__hint">
          {text(
            `展示 ${shownCount} 条（最近 ${RECENT_LIMIT} 条、未结束的和 24 小时内最近失败的 ${FAILED_LIMIT} 条）`,
            `Showing ${countOf(shownCount, 'task')} (latest ${RECENT_LIMIT}, plus active ones and the last ${FAILED_LIMIT} that failed within 24 hours)`,
          )}
        </span>
      )}
    </div>
  );
}
