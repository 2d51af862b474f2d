/*
 * Renders the current notices together with those that are on their way out. A leaving notice
 * stays mounted for the length of its exit, inert and with its countdown stopped. Then it is
 * forgotten and its `onClose` is called.
 */
import { classNames } from '@ui-base/text/class-names';
import type { NoticeData } from '@workspace-ui/context/notice-data';
import { type ReactNode, useEffect, useEffectEvent } from 'react';
import { Notice, type NoticeProps } from './notice';
import { useLeavingNotices } from './use-leaving-notices';

interface AnimatedNoticesProps extends Pick<NoticeProps, 'kind' | 'closeLabel' | 'onRemove'> {
  notices: readonly NoticeData[];
}

const EXIT_MS = 200;

/** Notices that fade in and out. */
export function AnimatedNotices({ notices, ...parts }: AnimatedNoticesProps) {
  const { shown, forget } = useLeavingNotices(notices);
  return shown.map(({ notice, isLeaving }) => (
    <AnimatedItem
      key={notice.id}
      kind={parts.kind}
      isLeaving={isLeaving}
      onGone={() => {
        forget(notice.id);
        notice.onClose?.();
      }}
    >
      <Notice {...parts} notice={notice} active={!isLeaving} />
    </AnimatedItem>
  ));
}

interface AnimatedItemProps {
  kind: string;
  isLeaving: boolean;
  onGone(): void;
  children: ReactNode;
}

function AnimatedItem({ kind, isLeaving, onGone, children }: AnimatedItemProps) {
  // The timer calls the latest `onGone` through this, so a new callback on a rerender doesn't
  // restart the exit.
  const leave = useEffectEvent(onGone);
  useEffect(() => {
    if (!isLeaving) return;
    const timer = setTimeout(() => leave(), EXIT_MS);
    // If the item stops leaving or unmounts before the 200 ms are over, `onGone` isn't called.
    return () => clearTimeout(timer);
  }, [isLeaving]);
  return (
    <div
      className={classNames(
        `kx-${kind}-stack__item kx-${kind}-motion`,
        isLeaving && `kx-${kind}-motion-exit`,
      )}
      inert={isLeaving}
    >
      {children}
    </div>
  );
}
