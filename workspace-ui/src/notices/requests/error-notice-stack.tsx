/*
 * Adds translated labels to a stack of notices, for a region's shared stack as well as for a
 * notice shown in place.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { StackedNotifications, type StackedNotificationsProps } from '../notification-stack';
import { feedbackLabels } from './feedback-labels';

/** The error notices of one region, with their labels. */
export function ErrorNoticeStack(
  props: Pick<StackedNotificationsProps, 'notices' | 'onRemove' | 'container'>,
) {
  // Called for its re-render when translations change; `feedbackLabels` itself is no hook.
  useTranslationRevision();
  const { moreNotices, collapse, closeNotification } = feedbackLabels();
  return (
    <StackedNotifications
      {...props}
      moreLabel={moreNotices}
      collapseLabel={collapse}
      closeLabel={closeNotification}
    />
  );
}
