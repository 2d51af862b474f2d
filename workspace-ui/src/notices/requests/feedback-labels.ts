/*
 * Gathers the translated texts that the notices and their buttons share.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * A function rather than a constant, so call it while rendering: labels kept at module level would
 * miss a change of language.
 */
export const feedbackLabels = memoCopy(() => ({
  close: translate('feedback_close_modal', '关闭'),
  requestFailed: translate('feedback_request_failed', '请求失败'),
  closeNotification: translate('feedback_close_notification', '关闭通知'),
  copyError: translate('feedback_copy_error', '复制错误信息'),
  copied: translate('feedback_copied', '已复制'),
  copyFailed: translate('feedback_copy_failed', '复制失败，请重试'),
  code: translate('feedback_code', '错误码'),
  statusCode: translate('feedback_status_code', 'HTTP 状态码'),
  requestId: translate('feedback_request_id', 'Request ID'),
  unavailable: translate('feedback_unavailable', '请求未完成，请重试'),
  // The count is known only when rendering; 3 gives '还有 3 条通知'.
  moreNotices: (count: number) => translate('feedback_more_notices', '还有 {count} 条通知', { count }),
  collapse: translate('console_task_notice_collapse', '收起'),
}));
