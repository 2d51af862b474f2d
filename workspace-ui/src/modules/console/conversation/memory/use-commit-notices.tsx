import { Button } from '@ui-base/controls/primitives/button';
import { memoryCommitTexts } from '@workspace-ui/components/task-notices/memory-commit-texts';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { translate } from '@workspace-ui/i18n/translate';
import { NotificationStack } from '@workspace-ui/notices/notification-stack';
import { writeFailureTitle } from '@workspace-ui/notices/write-failure';
import { useId, useState } from 'react';
import type { CommitReports } from './use-memory-commit-run';

/** Notifies the user of commits that failed or were skipped. A finished one is announced by the task notices. */
export function useCommitNotices(onRetry: (messageId: string) => void) {
  const consoleId = useId();
  const [notices, setNotices] = useState<readonly NoticeData[]>([]);
  const remove = (id: string) => setNotices((old) => old.filter((notice) => notice.id !== id));
  const add = (notice: Omit<NoticeData, 'id'>, id = `memory-commit-notice-${crypto.randomUUID()}`) =>
    setNotices((old) => [...old.filter((other) => other.id !== id), { ...notice, id }]);

  const reports: CommitReports = {
    onFailed(error) {
      const title = writeFailureTitle(error, memoryCommitTexts().failed);
      add({ type: 'error', title, content: error.message });
    },
    onExtractionFailed: () =>
      add({
        type: 'error',
        title: translate('console_task_notice_kinds_memory_failed', '记忆生成失败'),
        content: memoryCommitTexts().empty,
      }),
    onSkipped(reason, sessionId, messageId) {
      if (reason !== 'submission_unconfirmed') return add({ type: 'info', content: skippedText(reason) });
      const id = `memory-commit-${consoleId}-${sessionId}`;
      const retry = () => {
        remove(id);
        onRetry(messageId);
      };
      const { unconfirmed, retryUnconfirmed } = memoryCommitTexts();
      const btn = (
        <Button size="small" onClick={retry}>
          {retryUnconfirmed}
        </Button>
      );
      add({ type: 'info', content: unconfirmed, duration: 0, btn }, id);
    },
  };
  return { reports, feedback: <NotificationStack notices={notices} onRemove={remove} /> };
}

function skippedText(reason: string | undefined): string {
  const texts = memoryCommitTexts();
  if (reason === 'storage_unavailable') return texts.storageUnavailable;
  return reason === 'no_messages' ? texts.empty : texts.skipped;
}
