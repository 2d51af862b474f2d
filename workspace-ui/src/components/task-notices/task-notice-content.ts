/*
 * Chooses the default title, description and buttons of a task notice. A failed status query is
 * dealt with first, and otherwise the task's status picks the texts, with titles specific to the
 * task's kind where they exist.
 */
import type { NoticeType } from '@workspace-ui/context/notice-data';
import type { TaskSnapshot } from '@workspace-ui/tasks/task-model';
import { type TaskKindTitles, taskNoticeTexts } from './task-notice-texts';

interface TaskNoticeAction {
  /** `requery` and `open-result` are built in. Any other, such as `retry`, goes to the host. */
  id: string;
  label: string;
  primary?: boolean;
  /**
   * Dismisses the notice before the action is run.
   */
  dismissOnClick?: boolean;
}

/** The content of a task notice. */
export interface TaskNoticeContent {
  type?: NoticeType;
  title?: string;
  description?: string;
  actions?: readonly TaskNoticeAction[];
  showResourceUri?: boolean;
}

/**
 * The type is left out, so the notice model derives it from the task unless a host sets one.
 */
type DefaultContent = Required<Pick<TaskNoticeContent, 'title' | 'description' | 'actions'>>;

export const isFileIndexTask = (task: TaskSnapshot): boolean => task.origins.includes('wiki-save-index');

/** Returns the default content of a task's notice. Only a host that handles actions can retry. */
export function taskNoticeContent(task: TaskSnapshot, canRetry: boolean): DefaultContent {
  const texts = taskNoticeTexts();
  const { kind, status, queryError, uri, error, counts } = task;
  // A query error takes precedence over any status the task still carries.
  if (queryError) {
    const isMissing = kind === 'compile' && queryError.code === 'not-found';
    return {
      title: isMissing ? texts.taskNotFound : texts.queryFailed,
      description: '',
      actions: [{ id: 'requery', label: texts.requery }],
    };
  }

  const isFileIndex = isFileIndexTask(task);
  // File index tasks use the general titles even if their kind has its own.
  const titles: TaskKindTitles = (!isFileIndex && kind && texts.kinds[kind]) || {
    running: texts.runningTitle,
    completed: isFileIndex ? texts.fileIndexCompleted : texts.completed,
    failed: texts.failed,
    partial: texts.partialTitle,
    cancelled: texts.cancelledTitle,
  };
  const openResult = uri ? [{ id: 'open-result', label: texts.openResult, primary: true }] : [];
  switch (status) {
    case 'completed': {
      const description = isFileIndex ? texts.fileIndexUri : uri ? texts.completedHint : '';
      return { title: titles.completed, description, actions: openResult };
    }
    case 'failed': {
      // One finished item is enough: 3 completed of 5 counts as partial, while 0 completed shows
      // the failure title and the task's error.
      const isPartial = Boolean(counts?.completed);
      const partialHint = canRetry ? texts.partialFailed : texts.someFailed;
      return {
        title: isPartial ? titles.partial : titles.failed,
        description: isPartial ? partialHint : error || texts.failed,
        actions: canRetry ? [...openResult, { id: 'retry', label: texts.retry }] : openResult,
      };
    }
    case 'cancelled':
      // A cancelled task offers no result button, even when it has a URI.
      return { title: titles.cancelled, description: error ?? '', actions: [] };
    // Also covers a task that has no status yet.
    default: {
      const description = counts ? texts.progress(counts.completed, counts.total) : texts.running;
      return { title: titles.running, description, actions: [] };
    }
  }
}
