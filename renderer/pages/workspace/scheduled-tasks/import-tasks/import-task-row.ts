/*
 * Converts import task records into table rows with display texts, and sorts and filters them. The
 * table sorts the raw records first, because newestFirst parses the server's creation time, which
 * toImportTaskRow replaces with a formatted text. Filtering comes last, since it works on the name
 * and sync status of finished rows.
 */
import type { ImportTaskRecord } from '../model/import-task-record';
import type { Translate } from '../model/translate';
import { formatServerTime, parseServerTimestamp } from './server-time';
import { type Mark, sourceTypeIcon } from './source-marks';
import { isSyncInterval, splitSyncInterval } from './sync-interval';

/**
 * The table also uses this list as the unfiltered state and compares lengths with it, so a status
 * added here needs a choice in the filter.
 */
export const SYNC_STATUSES = ['enabled', 'disabled'] as const;

export type SyncStatus = (typeof SYNC_STATUSES)[number];

/** Labels by source type, which replace the built-in ones. */
export type SourceLabelOverrides = Partial<Record<string, string>>;

/** An import task with its display texts. A missing text is `NO_VALUE`. */
export interface ImportTaskRow extends ImportTaskRecord {
  quorindalePath: string;
  createdAt: string;
  lastExecutionTime: string;
  sourceLabel: string;
  sourceIcon?: Mark;
  syncLabel: string;
  syncStatus: SyncStatus;
}

export const NO_VALUE = '-';

export function toImportTaskRow(
  task: ImportTaskRecord,
  t: Translate,
  overrides?: SourceLabelOverrides,
): ImportTaskRow {
  // The record is spread first so that the display texts override raw fields of the same name. An
  // inactive task shows 未开启 even if it still has an interval.
  return {
    ...task,
    name: orNoValue(task.name),
    sourceUrl: orNoValue(task.sourceUrl),
    quorindalePath: orNoValue(task.targetUri),
    createdAt: formatServerTime(task.createdAt),
    lastExecutionTime: formatServerTime(task.lastExecutionTime),
    sourceLabel: sourceTypeLabel(task.sourceType, t, overrides),
    sourceIcon: sourceTypeIcon(task.sourceType),
    syncLabel: task.isActive ? formatSyncPeriodLabel(task.watchInterval, t) : t('not_open', {}, '未开启'),
    syncStatus: task.isActive ? 'enabled' : 'disabled',
  };
}

/** Sorts by creation time, newest first. Tasks without a time go last. */
export function newestFirst(tasks: readonly ImportTaskRecord[]): ImportTaskRecord[] {
  // The parsed time is kept beside each task so that it is computed once, not at each comparison.
  // The fallback is finite on purpose: two tasks without a time differ by 0 and keep their order,
  // whereas subtracting two infinities would give NaN. Mapping first also leaves the caller's
  // array unsorted.
  return tasks
    .map((task) => ({ task, time: parseServerTimestamp(task.createdAt) ?? Number.MIN_SAFE_INTEGER }))
    .sort((a, b) => b.time - a.time)
    .map(({ task }) => task);
}

export function filterImportTasks(
  rows: readonly ImportTaskRow[],
  keyword: string,
  statuses: readonly SyncStatus[],
): ImportTaskRow[] {
  // The keyword is matched as given, without trimming. An empty one matches each name, but an
  // empty status list matches no row.
  const wanted = keyword.toLocaleLowerCase();
  return rows.filter(
    (row) => row.name.toLocaleLowerCase().includes(wanted) && statuses.includes(row.syncStatus),
  );
}

/**
 * Uses || and not ??, so that blank text such as ' ' also becomes the dash.
 */
const orNoValue = (text: string | undefined) => text?.trim() || NO_VALUE;

function sourceTypeLabel(
  sourceType: string | undefined,
  t: Translate,
  overrides?: SourceLabelOverrides,
): string {
  // A missing type becomes an empty string, which finds no case and ends as NO_VALUE. An unknown
  // type such as 's3' is shown as it is. An empty override counts as absent.
  const type = sourceType?.trim() ?? '';
  const override = overrides?.[type];
  if (override) return override;
  switch (type) {
    case 'confluence':
      return 'Confluence';
    case 'dingtalk':
      return t('dingtalk_documentation', {}, '钉钉文档');
    case 'merrow':
    case 'merrow_doc':
      return t('merrow_documentation', {}, 'Merrow文档');
    case 'merrow_project':
      return t('merrow_project', {}, 'Merrow项目');
    case 'git':
      return t('code_warehouse', {}, '代码仓库');
    case 'local':
      return t('local_upload', {}, '本地上传');
    case 'pylo':
      return 'Pylo';
    case 'url':
      return t('web_link', {}, '网页链接');
    default:
      return type || NO_VALUE;
  }
}

/**
 * Takes the unit from splitSyncInterval: 2880 minutes read as 2 天, 1500 as 25 小时 and 90 as 90 分钟.
 * An interval that isn't valid, such as 0, still belongs to an active task, so it reads 已开启
 * without a period.
 */
function formatSyncPeriodLabel(minutes: number | undefined, t: Translate): string {
  if (!isSyncInterval(minutes)) return t('enabled', {}, '已开启');
  const { unit, value: count } = splitSyncInterval(minutes);
  if (unit === 'day') return t('synchronization_period_days', { count }, '同步周期 {count} 天');
  if (unit === 'hour') return t('synchronization_period_hours', { count }, '同步周期 {count} 小时');
  return t('synchronization_period_minutes', { count }, '同步周期 {count} 分钟');
}
