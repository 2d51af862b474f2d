import { writeFailureText } from '@workspace-ui/notices/write-failure';
import { targetUnknownText } from '../actions/action-texts';
import { errorMessageOf } from '../model/compile-errors';
import type { Translate } from '../model/translate';

/** A restore that the client refuses. The message is shown to the user. */
export class CompileRestoreError extends Error {
  override name = 'CompileRestoreError';
}

export const isCommitId = (text: string | undefined): text is string => /^[0-9a-f]{40}$/.test(text ?? '');

export function isUnderTarget(uri: string, toUri: string): boolean {
  return toUri !== '' && uri.startsWith(toUri.endsWith('/') ? toUri : `${toUri}/`);
}

export const restoreRefusals = (t: Translate) => ({
  changed: t('compile_restore_changed', {}, '文件、版本或当前作用域已变化，请重新选择后确认'),
  deleted: t('compile_restore_deleted_version', {}, '该版本对应的文件已被删除，无法回滚'),
  unavailable: t('compile_restore_unavailable', {}, '当前无法回滚，请确认写入权限且没有正在执行的编译'),
  noHead: t('compile_restore_versions_unavailable', {}, '未读取到当前文件版本，请刷新后再试'),
  running: t('compile_restore_running_disabled', {}, '当前有正在运行中的任务，不支持回滚'),
  checking: targetUnknownText(t),
  alreadyCurrent: t('compile_restore_already_current', {}, '所选快照已是当前文件版本，请重新选择'),
  noVersion: t('compile_restore_select_version', {}, '请先选择要回滚的历史版本'),
});

export function prepareErrorMessage(error: unknown, t: Translate): string {
  if (error instanceof CompileRestoreError) return error.message;
  return t('compile_restore_prepare_failed', {}, '版本读取失败，请确认访问权限后重试');
}

export const restoreErrorMessage = (error: unknown, t: Translate): string =>
  writeFailureText(error, errorMessageOf(error), t('compile_restore_failed_retry', {}, '回滚失败，请重试'));
