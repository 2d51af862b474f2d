/*
 * Builds the table's column definitions as a record keyed by column, from which a caller can pick
 * and order the ones to show. Titles reflect the current `arrangement`, and a filter applied in a
 * title goes out through `onArrange`. The columns don't filter or sort rows themselves, so the
 * rows must be arranged before they reach the table. Cells turn row fields into links, tags or a
 * dash.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { skillDirectoryUri } from '@workspace-ui/compile/uri-rules';
import { MAX_CONFLICT_FILES } from '@workspace-ui/server/wiki-conflicts';
import type { TableColumnType } from 'antd';
import { COMPILE_TASK_TYPES, compileTaskTypeLabel } from '../model/compile-task-type';
import type { Translate } from '../model/translate';
import { DirectoryPathLink } from '../widgets/directory-path-link';
import { FilterableTitle } from '../widgets/filterable-title';
import { formatCompileTime } from '../widgets/format-compile-time';
import { LinkButton } from '../widgets/link-button';
import { MemberCell } from '../widgets/member-cell';
import { ScheduleTag } from '../widgets/schedule-tag';
import type { RowArrangement, TimeField } from './arrange-rows';
import type { CompileTaskRow } from './compile-task-row';
import { CompileTaskTypeTag } from './compile-task-type-tag';

/**
 * `DataColumnKey` is derived from this list, so adding a name here makes the compiler demand a
 * matching definition in `compileTaskColumns`.
 */
export const COMPILE_TASK_COLUMNS = [
  'name',
  'skillName',
  'conflictFileCount',
  'executorUserId',
  'scheduleLabel',
  'updatedBy',
  'updatedAt',
  'createdAt',
  'taskType',
  'toUri',
] as const;

/**
 * The owner column has a definition but stays outside `COMPILE_TASK_COLUMNS`, so code that walks
 * that list must add it separately.
 */
export type DataColumnKey = (typeof COMPILE_TASK_COLUMNS)[number] | 'ownerUserId';

/**
 * antd leaves the width optional. Here it is required, so code that uses these columns can rely on
 * a number.
 */
export type CompileTaskColumn = TableColumnType<CompileTaskRow> & { width: number };

interface ColumnOptions {
  t: Translate;
  /** All loaded rows, from which the skill filter takes its choices. */
  rows: readonly CompileTaskRow[];
  /**
   * Must be the arrangement last sent to `onArrange`, or the titles will show outdated filters and
   * sort arrows.
   */
  arrangement: RowArrangement;
  onArrange(next: RowArrangement): void;
  onOpenTask?(row: CompileTaskRow): void;
  onOpenDirectory?(uri: string): void;
  getDirectoryHref?(uri: string): string | undefined;
}

/** Returns every column that the list can show, except the one for actions. */
export function compileTaskColumns(options: ColumnOptions): Record<DataColumnKey, CompileTaskColumn> {
  const { t, rows, arrangement, onArrange, onOpenTask, onOpenDirectory, getDirectoryHref } = options;
  // Returning an empty array drops a row without a skill name, and the Set drops repeats while
  // keeping the order of first appearance: "a", undefined, "a", "b" gives "a", "b".
  const skillNames = new Set(rows.flatMap(({ skillName }) => skillName || []));
  const skillChoices = [...skillNames].map((name) => ({ value: name, label: name }));
  // These choices come from a fixed list, so a type can be picked even when no loaded row has it.
  const typeChoices = COMPILE_TASK_TYPES.map((type) => ({
    value: type,
    label: compileTaskTypeLabel(type, t),
  }));

  // Applying a filter replaces only its own field, and the spread keeps the other filter and the
  // sort. An empty selection means unfiltered, which is how `arrangeRows` reads it too.
  const filterableTitle = (
    title: string,
    field: 'skillNames' | 'taskTypes',
    choices: { value: string; label: string }[],
  ) => (
    <FilterableTitle
      title={title}
      filterLabel={t('filter_by_column', { column: title }, '按{column}筛选')}
      choices={choices}
      applied={arrangement[field]}
      unfiltered={[]}
      onApply={(values) => onArrange({ ...arrangement, [field]: [...values] })}
    />
  );
  // The link's target and its text can differ: the skill column opens `skillUri` but displays the
  // directory derived from it.
  const pathLink = (uri: string, displayUri = uri) => (
    <DirectoryPathLink
      uri={uri}
      displayUri={displayUri}
      onOpenDirectory={onOpenDirectory}
      getDirectoryHref={getDirectoryHref}
    />
  );
  // `sorter: true` has no compare function, so antd shows the arrows and reports clicks without
  // reordering rows. The explicit null keeps the arrow off the time column that isn't sorted.
  const timeColumn = (field: TimeField, title: string): CompileTaskColumn => ({
    title,
    width: 205,
    sorter: true,
    sortOrder: arrangement.sort?.field === field ? arrangement.sort.order : null,
    render: (_, row) => formatCompileTime(row[field]),
  });

  return {
    name: {
      title: t('halvetbot_compile_task_name_title', {}, '任务名称'),
      width: 240,
      // A foreign row's name is plain text even when `onOpenTask` is given, in line with the
      // actions cell, which renders nothing for such a row.
      render: (_, row) => (
        <Tooltip content={row.name} focusVisibleOnly>
          {onOpenTask && !row.isForeign ? (
            <LinkButton onClick={() => onOpenTask(row)}>{row.name}</LinkButton>
          ) : (
            <span className="kx-compile-text">{row.name}</span>
          )}
        </Tooltip>
      ),
    },
    ownerUserId: {
      title: t('compile_task_owner_label', {}, '发起人'),
      width: 140,
      render: (_, row) => <MemberCell name={row.ownerUserId} />,
    },
    skillName: {
      title: filterableTitle(t('skill', {}, '技能'), 'skillNames', skillChoices),
      width: 260,
      // The filter above works on `skillName`, whereas the cell shows a path taken from
      // `skillUri`. If either is missing, a dash appears.
      render: (_, { skillName, skillUri }) =>
        skillName && skillUri ? pathLink(skillUri, skillDirectoryUri(skillUri)) : '-',
    },
    conflictFileCount: {
      title: t('compile_conflict_files', {}, '冲突文件数'),
      width: 175,
      // A count equal to the cap may stand for more files, hence the plus sign. Because `??`
      // replaces only null and undefined, a count of 0 is shown as 0 and not as a dash.
      render: (_, { conflictFileCount: count }) => (count === MAX_CONFLICT_FILES ? '99+' : (count ?? '-')),
    },
    executorUserId: {
      title: t('compile_task_executor', {}, '任务执行方'),
      width: 156,
      render: (_, row) => <MemberCell name={row.executorUserId} isExecutor />,
    },
    scheduleLabel: {
      title: t('scheduled_update', {}, '定时更新'),
      width: 240,
      render: (_, row) => <ScheduleTag label={row.scheduleLabel} autoUpdate={row.autoUpdate} />,
    },
    updatedBy: {
      title: t('compile_task_updated_by', {}, '最近修改人'),
      width: 140,
      render: (_, row) => <MemberCell name={row.updatedBy} />,
    },
    updatedAt: timeColumn('updatedAt', t('last_execution_time', {}, '最近执行时间')),
    createdAt: timeColumn('createdAt', t('task_creation_time', {}, '任务创建时间')),
    taskType: {
      title: filterableTitle(t('task_type', {}, '任务类型'), 'taskTypes', typeChoices),
      width: 160,
      // The skill name is handed over as a fallback, with a dash in case that is empty as well.
      render: (_, row) => <CompileTaskTypeTag skillUri={row.skillUri} fallback={row.skillName || '-'} />,
    },
    toUri: {
      title: t('target_directory', {}, '目标目录'),
      width: 260,
      render: (_, row) => pathLink(row.toUri),
    },
  };
}
