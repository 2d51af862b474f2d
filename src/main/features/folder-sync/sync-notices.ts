import { textFor } from '@desktop-kit/services/interface-language';
import type { SystemNotification } from '@desktop-kit/services/notification';
import { type FolderSyncRule, type UserNeed, userNeedsOf } from './sync-rule';

/** Returns what to tell the user after a run or a refusal, and records that it was told. */
export function takeDueNotices(rule: FolderSyncRule): SystemNotification[] {
  const isAllWell = !rule.lastError && Object.keys(rule.conflicts).length === 0;
  if (isAllWell) rule.told = [];
  // While files wait, more conflicts may turn up.
  const isCounted = (need: UserNeed) => need !== 'conflicts' || rule.waitingCount === 0;
  const needs = userNeedsOf(rule).filter((need) => !rule.told.includes(need) && isCounted(need));
  rule.told.push(...needs);
  const notices = needs.map((need) => needNotice(rule, need));

  const { startedUploads } = rule;
  if (isAllWell && rule.waitingCount === 0 && startedUploads !== undefined) {
    rule.startedUploads = undefined;
    if (startedUploads > 0) notices.push(successNotice(rule, startedUploads));
  }
  return notices;
}

function needNotice(
  { folderName, conflicts, lastError }: FolderSyncRule,
  need: UserNeed,
): SystemNotification {
  const count = Object.keys(conflicts).length;
  return {
    title: textFor('Quorindale 目录同步需要处理', 'Quorindale folder sync needs you'),
    body:
      need === 'error'
        ? textFor(`目录「${folderName}」：${lastError}`, `"${folderName}": ${lastError}`)
        : textFor(
            `目录「${folderName}」有 ${count} 个文件在服务器上另有内容，未被替换`,
            `"${folderName}": ${count} file(s) not replaced, because the server has other content`,
          ),
  };
}

const successNotice = ({ folderName, targetUri }: FolderSyncRule, count: number): SystemNotification => ({
  title: textFor('Quorindale 目录自动同步完成', 'Quorindale folder sync'),
  body: textFor(
    `目录「${folderName}」已自动同步 ${count} 个变更文件至 ${targetUri}`,
    `Synced ${count} changed file(s) of "${folderName}" to ${targetUri}`,
  ),
});
