/*
 * Renders steps as an ordered list, each with an icon, a title and optional content, and keeps no
 * state of its own. A step's status is a free string: it selects the default icon, is exposed as
 * `data-status`, and gives the icon its accessible name unless the step brings a label.
 */
import './activity-timeline.css';
import { useBlockClass } from '@agent-ui/chat/block-class';
import { classNames } from '@ui-base/text/class-names';
import type { CSSProperties, ReactNode } from 'react';
import { ACTIVITY_STATUSES } from './activity-item';
import { ActivityStatusIcon } from './activity-parts';
import { useActivityLook } from './use-activity-look';

interface SimpleTimelineItem {
  id: string;
  status: string;
  title: ReactNode;
  content?: ReactNode;
  /**
   * Replaces the text derived from `status` as the accessible name of the icon. It is not drawn as
   * visible text.
   */
  statusLabel?: string;
  className?: string;
  style?: CSSProperties;
}

export interface SimpleTimelineProps {
  items: readonly SimpleTimelineItem[];
  className?: string;
  style?: CSSProperties;
  /**
   * Returned in place of the list when `items` is empty.
   */
  empty?: ReactNode;
  /** Null shows no icon; undefined shows the icon of the status. */
  renderIcon?(item: SimpleTimelineItem, index: number): ReactNode;
}

/** A plain list of steps, without details. */
export function SimpleTimeline({ items, className, style, empty, renderIcon }: SimpleTimelineProps) {
  const block = useBlockClass('activity-simple-timeline');
  const { t } = useActivityLook();
  if (!items.length) return empty;
  return (
    <ol className={classNames(block, className)} style={style}>
      {items.map((item, index) => {
        const { status, content } = item;
        // Null, undefined, booleans and the empty string draw nothing in React, so they count as
        // no content and the step gets the modifier for that. The number 0 does draw, so it counts
        // as content.
        const hasContent = (content ?? '') !== '' && typeof content !== 'boolean';
        // A status outside the known list has no translation to look up here, so it is read out as
        // it stands.
        const statusText = ACTIVITY_STATUSES.some((known) => known === status)
          ? t(`status.${status}`)
          : status;
        const icon = renderIcon?.(item, index);
        return (
          <li
            key={item.id}
            className={classNames(
              `${block}-item`,
              !hasContent && `${block}-item--without-content`,
              item.className,
            )}
            style={item.style}
            data-status={status}
          >
            <span role="img" className={`${block}-icon`} aria-label={item.statusLabel ?? statusText}>
              <span aria-hidden="true">
                {icon === undefined ? <ActivityStatusIcon status={status} /> : icon}
              </span>
            </span>
            <div className={`${block}-title`}>{item.title}</div>
            {hasContent && <div className={`${block}-content`}>{content}</div>}
          </li>
        );
      })}
    </ol>
  );
}
