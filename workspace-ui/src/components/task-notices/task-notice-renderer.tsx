/*
 * Draws task notices in one of two places, chosen by notificationStyle. The native style renders
 * them inline as folded cards, and the workbench style merges them with the extra notices in the
 * shared stack. In both, closing a task notice ends in onRemove with that notice's id.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import type { NoticeData, NoticeType } from '@workspace-ui/context/notice-data';
import { FoldedNotices, type FoldedNoticesProps } from '@workspace-ui/notices/folded-notices';
import { Notice } from '@workspace-ui/notices/notice';
import { StackedNotifications } from '@workspace-ui/notices/notification-stack';
import { type ReactNode, useId } from 'react';
import { taskNoticeTexts } from './task-notice-texts';

/** The console's own stack, or the one in the corner of the window. */
export type TaskNoticeStyle = 'native' | 'workbench';

export interface TaskNoticeRendererProps {
  notificationStyle: TaskNoticeStyle;
  taskNotices: readonly NoticeData[];
  /**
   * Drawn only in the workbench style.
   */
  extraNotices: readonly NoticeData[];
  /** Removes a task's notice. */
  onRemove(id: string): void;
  onRemoveExtraNotice?(id: string): void;
}

export function TaskNoticeRenderer(props: TaskNoticeRendererProps) {
  const { notificationStyle, taskNotices, extraNotices, onRemove, onRemoveExtraNotice } = props;
  // The result is unused. The texts are fetched again on each render, so a render after a language
  // change picks up the new wording.
  useTranslationRevision();
  const { moreNotices, collapseAll, closeNotification } = taskNoticeTexts();
  const labels = { moreLabel: moreNotices, collapseLabel: collapseAll, closeLabel: closeNotification };
  // Task notices handle their own expiry.
  const lasting = taskNotices.map((notice) => ({ ...notice, duration: 0 }));
  if (notificationStyle === 'native')
    return <TaskNoticeStack {...labels} notices={lasting} onRemove={onRemove} />;
  // Removal is routed by id alone, so an extra notice must not share an id with a task notice.
  const isTask = (id: string) => taskNotices.some((notice) => notice.id === id);
  // Extra notices come first and keep their own durations.
  return (
    <StackedNotifications
      {...labels}
      notices={[...extraNotices, ...lasting]}
      onRemove={(id) => (isTask(id) ? onRemove(id) : onRemoveExtraNotice?.(id))}
    />
  );
}

interface TaskNoticeStackProps extends Pick<FoldedNoticesProps, 'notices' | 'moreLabel' | 'collapseLabel'> {
  closeLabel: string;
  onRemove(id: string): void;
}

/** Renders the stack inline, without a portal. */
function TaskNoticeStack({ closeLabel, onRemove, ...stack }: TaskNoticeStackProps) {
  // The notice's duration isn't passed on, so each card uses Notification's default of 0.
  return (
    <FoldedNotices
      {...stack}
      block="kx-task-notice-stack"
      renderNotice={({ id, type, title, content, btn, className, onDismiss }) => (
        <div className="kx-task-notice-stack__card">
          <Notification
            {...{ type, title, content, btn, closeLabel }}
            className={classNames('kx-task-notice-card', className)}
            dismiss={() => {
              // The notice's own handler runs before the list is told to drop it.
              onDismiss?.();
              onRemove(id);
            }}
          />
        </div>
      )}
    />
  );
}

interface NotificationProps {
  type: NoticeType;
  title?: ReactNode;
  content?: ReactNode;
  btn?: ReactNode;
  className?: string;
  duration?: number;
  /** Without it the notice can't be closed. */
  dismiss?(): void;
  closeLabel?: string;
}

/** One notice in the flow of the page. */
function Notification({ dismiss, closeLabel = '', duration = 0, ...notice }: NotificationProps) {
  // Notice gets a generated id of its own. The real one stays in the dismiss callback, which is
  // why onRemove below ignores its argument.
  const id = useId();
  return (
    <Notice
      active
      kind="notification"
      notice={{ ...notice, id, duration, closable: dismiss !== undefined }}
      closeLabel={closeLabel}
      onRemove={() => dismiss?.()}
    />
  );
}
