/*
 * Two ready-made stacks of the kind `notification`. The plain one adds translated labels to the
 * general stack. The folding one builds on the plain one and replaces its list, so region, portal
 * and removal stay the same while the layout differs.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { type LocaleCopyOverrides, memoCopy, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { translate } from '@workspace-ui/i18n/translate';
import { FoldedNotices, type FoldedNoticesProps } from './folded-notices';
import { NoticeStack, type NoticeStackProps } from './notice-stack';

const notificationLabels = memoCopy(() => ({
  close: translate('primitives_notification_close', '关闭通知'),
  region: translate('primitives_notification_region', '通知'),
}));

export interface NotificationStackProps extends Omit<NoticeStackProps, 'kind' | 'labels'> {
  labels?: LocaleCopyOverrides<NoticeStackProps['labels']>;
}

/**
 * `kind` comes after the spread and sets the class names, such as `kx-notification-stack`, by
 * which a closing notice finds its neighbours.
 */
export function NotificationStack({ labels, ...stack }: NotificationStackProps) {
  useTranslationRevision();
  return (
    <NoticeStack {...stack} kind="notification" labels={mergeLocaleCopy(notificationLabels(), labels)} />
  );
}

export interface StackedNotificationsProps
  extends Pick<NotificationStackProps, 'notices' | 'onRemove' | 'container'> {
  /** Returns the label for the number of notices behind the front one. */
  moreLabel(count: number): string;
  collapseLabel: string;
  closeLabel: string;
}

/** Stacks several notices behind one card. */
export function StackedNotifications({
  moreLabel,
  collapseLabel,
  closeLabel,
  ...stack
}: StackedNotificationsProps) {
  // Only the close label is overridden; the region's label is left to the defaults. A custom list
  // also bypasses the default list's delayed exit, so a removed notice disappears at once.
  return (
    <NotificationStack
      {...stack}
      labels={{ close: closeLabel }}
      renderList={({ notices, renderAnimatedNotice }) => (
        <WorkbenchTaskNoticeStack {...{ notices, renderAnimatedNotice, moreLabel, collapseLabel }} />
      )}
    />
  );
}

interface WorkbenchTaskNoticeStackProps
  extends Pick<StackedNotificationsProps, 'notices' | 'moreLabel' | 'collapseLabel'> {
  renderAnimatedNotice: FoldedNoticesProps['renderNotice'];
}

/**
 * The block name is added next to the general `kx-folded-notices` classes, so each element carries
 * both.
 */
function WorkbenchTaskNoticeStack({ renderAnimatedNotice, ...stack }: WorkbenchTaskNoticeStackProps) {
  return (
    <FoldedNotices {...stack} block="kx-workbench-task-notice-stack" renderNotice={renderAnimatedNotice} />
  );
}
