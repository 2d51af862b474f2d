/*
 * Holds the wording of memory extraction notices, each entry pairing a translation key with its
 * Chinese text.
 */
import { memoCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';

/**
 * Callers invoke this when they build a notice. There, saved goes with a result link, while
 * success and completed form the title and body without one.
 */
export const memoryCommitTexts = memoCopy(() => ({
  success: translate('console_memory_commit_success', '已抽取长期记忆'),
  empty: translate('console_memory_commit_empty', '当前会话暂无可生成的新记忆'),
  skipped: translate('console_memory_commit_skipped', '本轮未生成新记忆'),
  unconfirmed: translate(
    'console_memory_commit_unconfirmed',
    '无法确认上一次记忆抽取请求是否成功。如需再次提交，请选择重试。',
  ),
  retryUnconfirmed: translate('console_memory_commit_retry_unconfirmed', '重试抽取'),
  storageUnavailable: translate(
    'console_memory_commit_storage_unavailable',
    '浏览器存储不可用，暂时无法抽取长期记忆',
  ),
  failed: translate('console_memory_commit_failed', '会话提交失败'),
  completed: translate('console_memory_commit_completed', '记忆提取已完成'),
  saved: translate('console_memory_commit_saved', '记忆已生成，并保存至目录文件'),
  view: translate('console_memory_commit_view', '查看记忆'),
}));
