/*
 * Holds the question that is open about a task's automatic update and carries out the answer.
 * `ask` stores the row, from which the confirmation is derived on each render; confirming it sends
 * the request and shows a toast, and `hide` closes the dialog. The success text follows the
 * configuration that the server returns, not the one requested.
 */
import { useNotices } from '@renderer/components/actions/notices';
import { DATE_TIME_FIELDS } from '@ui-base/text/format-date-time';
import { writeFailureText } from '@workspace-ui/notices/write-failure';
import type { CompileConfigRecord } from '@workspace-ui/server/compile-records';
import { useState } from 'react';
import { useLocale, useTranslate } from '../frame/text-contexts';
import { errorMessageOf } from '../model/compile-errors';
import type { Translate } from '../model/translate';
import type { TaskConfirmation } from '../widgets/task-confirmation';
import type { CompileTaskRow } from './compile-task-row';

/**
 * Resolving to `undefined` ends the switch without a toast, and rejecting leads to the error path.
 */
export type SetAutoUpdate = (
  row: CompileTaskRow,
  autoUpdate: boolean,
) => Promise<CompileConfigRecord | undefined>;

/** Asks before stopping or restarting a task's automatic update, and reports the outcome in a toast. */
export function useAutoUpdateSwitch(
  onSetAutoUpdate: SetAutoUpdate | undefined,
  getErrorMessage?: (error: unknown) => string | undefined,
) {
  const { t } = useTranslate();
  const locale = useLocale();
  const { toast } = useNotices();
  // Visibility is kept apart from the row, so the dialog still has its texts while it is closing.
  const [asked, setAsked] = useState<{ row: CompileTaskRow; visible: boolean }>();

  const switchOver = async (row: CompileTaskRow) => {
    try {
      // The target is the opposite of the row as it was when asked, so a retry after a failure
      // requests the same value again.
      const saved = await onSetAutoUpdate?.(row, !row.autoUpdate);
      if (saved) toast('success', outcomeText(saved, locale, t));
    } catch (error) {
      const failed = t('compile_auto_update_failed', {}, '更新失败，请重试');
      const text = getErrorMessage
        ? getErrorMessage(error)
        : writeFailureText(error, errorMessageOf(error), failed);
      // The text is missing if the caller's `getErrorMessage` returns none, and the failure then
      // passes without a toast.
      if (text) toast('error', text);
      // Thrown again so that `onConfirm` rejects. Swallowing it would make a failed attempt look
      // like a success to the dialog, which has to stay open for a retry.
      throw error;
    }
  };

  // Undefined until the first question. The key is the row's and not the name, because two owners
  // may have tasks of the same name.
  const confirmation: TaskConfirmation | undefined = asked && {
    ...questionFor(asked.row, t),
    key: asked.row.rowKey,
    visible: asked.visible,
    focusCancel: true,
    action: { isDisabled: !onSetAutoUpdate, onConfirm: () => switchOver(asked.row) },
  };
  return {
    confirmation,
    ask: (row: CompileTaskRow) => setAsked({ row, visible: true }),
    // Does nothing if no question was ever asked.
    hide: () => setAsked((last) => last && { ...last, visible: false }),
  };
}

/**
 * The row's current state picks the question: a running update can only be stopped, which is
 * marked as dangerous, and a stopped one only restarted.
 */
function questionFor({ name, autoUpdate }: CompileTaskRow, t: Translate) {
  if (autoUpdate) {
    return {
      title: t('compile_stop_auto_update_title', {}, '关闭自动更新？'),
      description: t(
        'compile_stop_auto_update_confirm',
        { name },
        '「{name}」将停止后续定时执行，已有产物和执行记录会保留。',
      ),
      okText: t('compile_stop_auto_update_ok', {}, '确定关闭'),
      isDanger: true,
    };
  }
  return {
    title: t('compile_restart_auto_update_title', {}, '重启自动更新？'),
    description: t('compile_restart_auto_update_confirm', { name }, '「{name}」将按原更新时间恢复定时执行。'),
    okText: t('compile_restart_auto_update_ok', {}, '确定重启'),
  };
}

/** Schedules are set in Beijing time, so the next update is shown in it too. */
const SLOT_FORMAT: Intl.DateTimeFormatOptions = {
  ...DATE_TIME_FIELDS,
  timeZone: 'Asia/Shanghai',
  timeZoneName: 'short',
};

/** Describes what the server saved, which may differ from what was requested. */
function outcomeText({ autoUpdate, nextTriggeredSlot }: CompileConfigRecord, locale: string, t: Translate) {
  // Comes first, so a restart that the server answers with "off" is reported as stopped, even if a
  // next slot is given.
  if (!autoUpdate) return t('compile_auto_update_stopped', {}, '已关闭自动更新');
  // A missing slot becomes an invalid date, just like an unreadable one, so a single check handles
  // both. "2030-01-02T01:05:00Z" is valid and is shown as 09:05 Beijing time.
  const next = new Date(nextTriggeredSlot ?? Number.NaN);
  if (Number.isNaN(next.getTime())) return t('compile_auto_update_restarted', {}, '已重启自动更新');
  const time = next.toLocaleString(locale, SLOT_FORMAT);
  return t('compile_auto_update_restarted_at', { time }, '已重启自动更新，下次更新时间 {time}');
}
