/*
 * Lays out the placeholder for a view without content on top of antd's `Empty`. The drawing goes
 * into its image slot, the title and description into its description slot, and the action follows
 * below it. The outer element carries the role, the size class and the name of the drawing.
 */
import './error-content.css';
import { classNames } from '@ui-base/text/class-names';
import { Empty } from 'antd';
import type { ReactNode, Ref } from 'react';
import { Illustration, type IllustrationName } from './illustrations';

export interface EmptyStateProps {
  illustration: IllustrationName;
  title: ReactNode;
  description?: ReactNode;
  action?: ReactNode;
  /**
   * `status` is the default and is announced politely by screen readers; `alert` interrupts them.
   */
  role?: 'status' | 'alert';
  size?: 'default' | 'compact';
  className?: string;
  ref?: Ref<HTMLDivElement>;
}

/** The placeholder of an empty view, with optional actions. */
export function EmptyState({
  illustration,
  title,
  description,
  action,
  role = 'status',
  size = 'default',
  className,
  ref,
}: EmptyStateProps) {
  return (
    <div
      ref={ref}
      role={role}
      className={classNames('kx-empty', `kx-empty--${size}`, className)}
      data-illustration={illustration}
    >
      <Empty
        image={
          <div className="kx-empty__art">
            <Illustration name={illustration} />
          </div>
        }
        description={
          <div className="kx-empty__text">
            <p className="kx-empty__title">{title}</p>
            {description && <p className="kx-empty__description">{description}</p>}
          </div>
        }
      />
      {action}
    </div>
  );
}
