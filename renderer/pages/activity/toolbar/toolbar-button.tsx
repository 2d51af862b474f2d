import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Button } from 'antd';
import type { ReactNode } from 'react';

interface ToolbarButtonProps {
  icon: ReactNode;
  label: string;
  tooltip: string;
  disabled?: boolean;
  onClick: () => void;
}

/** A toolbar button that shows only its icon in a narrow window. */
export const ToolbarButton = ({ label, tooltip, ...button }: ToolbarButtonProps) => (
  // A disabled button gets no mouse events, so the tooltip attaches to a wrapper.
  <Tooltip content={tooltip}>
    <span>
      <Button {...button} className="kx-toolbar-button" type="text" size="small" aria-label={label}>
        {label}
      </Button>
    </span>
  </Tooltip>
);
