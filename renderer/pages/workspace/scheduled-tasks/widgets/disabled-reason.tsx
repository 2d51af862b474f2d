import './disabled-reason.css';
import type { Placement } from '@ui-base/controls/floating/floating-position';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import type { ReactNode } from 'react';

interface DisabledReasonProps {
  reason: string | undefined;
  placement?: Placement;
  children: ReactNode;
}

/** Explains why a button is disabled. The wrapper receives the mouse events that the button doesn't. */
export const DisabledReason = ({ reason, placement, children }: DisabledReasonProps) => (
  <Tooltip content={reason} placement={placement}>
    <span className="kx-disabled-reason">{children}</span>
  </Tooltip>
);
