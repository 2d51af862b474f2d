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

/** Keeps only its icon where the window is narrow. */
export const ToolbarButton = ({ label, tooltip, ...button }: ToolbarButtonProps) => (
  // A disabled button gets no mouse events, and its tooltip says why it is disabled.
  <Tooltip content={tooltip}>
    <span>
      <Button {...button} className="kx-toolbar-button" type="text" size="small" aria-label={label}>
        {label}
      </Button>
    </span>
  </Tooltip>
);
