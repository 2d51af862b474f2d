import { Button, Tooltip } from 'antd';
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
  <Tooltip title={tooltip}>
    <Button {...button} className="kx-toolbar-button" type="text" size="small" aria-label={label}>
      {label}
    </Button>
  </Tooltip>
);
