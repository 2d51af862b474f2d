/*
 * Recognises a completed memory extraction task and builds its success notice, whose wording and
 * button depend on whether the task's result holds a usable URI.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { recordOrEmpty } from '@ui-base/records/plain-object';
import { parseHalvetUri } from '@ui-base/resource-uri/halvet-uri';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { memoryCommitTexts } from './memory-commit-texts';
import { TaskResultSummary } from './task-result-summary';

/**
 * Only a completed task qualifies, so memoryCommitNotice can set the type to success without
 * looking at the status.
 */
export const isMemoryCommit = ({ status, origins }: TaskSnapshot): boolean =>
  status === 'completed' && origins.includes('memory-commit');

/** Builds the notice for a memory extraction's outcome, with a link to the result if the server gave one. */
export function memoryCommitNotice(
  id: string,
  task: TaskSnapshot,
  open: (uri: string) => void,
  hide: () => void,
): NoticeData {
  const texts = memoryCommitTexts();
  // Without a URI that parses, the notice falls back to plain text and has no button.
  const uri = parseHalvetUri(recordOrEmpty(task.result).memory_diff_uri);
  return {
    id,
    type: 'success',
    className: 'kx-console__task-completion',
    title: uri ? texts.saved : texts.success,
    content: uri ? <TaskResultSummary uri={uri} /> : texts.completed,
    duration: 5000,
    onDismiss: hide,
    btn: uri && (
      <Button
        size="small"
        variant="primary"
        onClick={() => {
          // The notice is hidden before the result opens, so it doesn't linger over it.
          hide();
          open(uri);
        }}
      >
        {texts.view}
      </Button>
    ),
  };
}
