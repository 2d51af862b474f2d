/*
 * Renders the state of tasks as lines of text in a status region, which screen readers announce
 * when it changes. `TaskStatus` looks up the wording by status and adds stage, error and query
 * error where a task has them; `queryErrorText` words the last of these.
 */
import './task-status.css';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { isTerminalTaskStatus, type TaskQueryError, type TaskSnapshot } from '@workspace-ui/tasks/task-model';

/**
 * The keys up to `cancelled` are looked up by status, so their names must match the status values.
 * `submitted` also serves a task without a status.
 */
const taskStatusTexts = memoCopy(() => ({
  submitted: translate('task_status_submitted', '任务已提交'),
  pending: translate('task_status_pending', '等待执行'),
  running: translate('task_status_running', '任务执行中'),
  cancelling: translate('task_status_cancelling', '正在取消任务'),
  completed: translate('task_status_completed', '任务已完成'),
  failed: translate('task_status_failed', '任务执行失败'),
  cancelled: translate('task_status_cancelled', '任务已取消'),
  invalidResponse: translate('task_status_invalid_response', '任务状态响应无效'),
  queryError: translate('task_status_query_error', '暂时无法查询状态，正在重试'),
}));

export type TaskStatusEntry = Pick<TaskSnapshot, 'id' | 'status' | 'stage' | 'error' | 'queryError'>;

/** Lists the server tasks of one command, one per line. */
export function TaskStatus({ tasks }: { tasks?: readonly TaskStatusEntry[] }) {
  // Hooks must run in the same order on each render, so this stays above the early return for an
  // empty list.
  useTranslationRevision();
  const texts = taskStatusTexts();
  if (!tasks?.length) return null;
  // The stage is left out once a task has reached a terminal status.
  return (
    <div className="kx-task-status" role="status">
      {tasks.map(({ id, status, stage, error, queryError }) => (
        <div key={id} className="kx-task-status__item" data-task-status={status ?? 'submitted'}>
          <span className="kx-task-status__state">{texts[status ?? 'submitted']}</span>
          <code className="kx-task-status__id">{id}</code>
          {stage && !isTerminalTaskStatus(status) && <span>{stage}</span>}
          {error && <span className="kx-task-status__error">{error}</span>}
          {queryError && <span>{queryErrorText(queryError)}</span>}
        </div>
      ))}
    </div>
  );
}

function queryErrorText({ code, message }: TaskQueryError): string {
  const { queryError, invalidResponse } = taskStatusTexts();
  // An invalid response gets a translated reason in place of its message. Otherwise a message such
  // as `timeout` follows the general text after a colon, and without one the general text stands
  // alone.
  const reason = code === 'invalid-response' ? invalidResponse : message;
  return reason ? `${queryError}: ${reason}` : queryError;
}
