import { Button, type ButtonProps } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';

/** An icon button at the end of a row. Without a handler it stays focusable, so that its tooltip can be read. */
export function RowAction({ label, onClick, ...button }: ButtonProps & { label: string }) {
  return (
    <Tooltip content={label} focusVisibleOnly>
      <Button
        {...button}
        variant="text"
        className="kx-wiki-dashboard__action"
        aria-label={label}
        aria-disabled={!onClick || undefined}
        onClick={onClick}
      />
    </Tooltip>
  );
}
