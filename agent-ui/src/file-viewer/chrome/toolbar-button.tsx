/*
 * Wraps an icon-only button in a tooltip and gives it an accessible name, which its icon alone
 * would not supply.
 */
import './toolbar-button.css';
import { Button, type ButtonProps } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { useViewerPrefix } from '../config/use-viewer-config';

interface ToolbarButtonProps extends ButtonProps {
  label: string;
  /** Defaults to the label. */
  tooltip?: string;
}

/**
 * The remaining props are spread last, so a caller can override size or variant, whereas
 * `className` is taken out first and added to the toolbar's own class.
 */
export function ToolbarButton({ label, tooltip = label, className = '', ...button }: ToolbarButtonProps) {
  const prefix = useViewerPrefix();
  return (
    <Tooltip content={tooltip}>
      <Button
        size="small"
        variant="text"
        aria-label={label}
        className={`${prefix}__toolbar-action ${className}`}
        {...button}
      />
    </Tooltip>
  );
}
