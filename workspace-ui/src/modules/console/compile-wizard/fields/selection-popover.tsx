import type { TriggerElement } from '@ui-base/controls/floating/use-trigger';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';

interface SelectionPopoverProps {
  uris: readonly string[];
  disabled: boolean;
  children: TriggerElement;
}

const OPEN_DELAY_MS = 120;

/** Lists URIs in full while the pointer rests on a control that abbreviates them. */
export function SelectionPopover({ uris, disabled, children }: SelectionPopoverProps) {
  return (
    <Tooltip
      className="kx-halvet-bot__selection-popover"
      content={uris.join('\n')}
      delay={OPEN_DELAY_MS}
      focusVisibleOnly
      disabled={disabled}
    >
      {children}
    </Tooltip>
  );
}
