import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { ReactNode } from 'react';

/** One exchange between the dialog and the memory: its trigger, its call and its direction. */
export const LaneStep = ({ children }: { children: ReactNode }) => (
  <div className="kx-lane-step">{children}</div>
);

interface LaneBadgeProps {
  tone?: 'accent' | 'teal' | 'success';
  /** Marks a call to the server's API. */
  isApi?: boolean;
  tooltip?: string;
  children: ReactNode;
}

export const LaneBadge = ({ tone, isApi, tooltip, children }: LaneBadgeProps) => (
  <Tooltip content={tooltip}>
    <span className="kx-lane-badge" data-tone={tone} data-api={isApi || undefined}>
      {children}
    </span>
  </Tooltip>
);
