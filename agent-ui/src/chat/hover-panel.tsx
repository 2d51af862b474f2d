import { Popover, type PopoverProps } from '@ui-base/controls/floating/popover';
import { useTimer } from '@ui-base/controls/floating/use-timer';
import { useControllableValue } from '@ui-base/state/use-controllable-value';

export interface HoverPanelProps extends Omit<PopoverProps, 'trigger' | 'clickToClose' | 'delay'> {
  /** Keeps the panel open when the pointer leaves it. */
  pinned?: boolean;
}

// Long enough for the pointer to cross over to the panel.
const CLOSE_DELAY_MS = 180;

/** A popover with controls in it. It opens on hover, and also on a click or key, and closes on Escape. */
export function HoverPanel({ children, open, onOpenChange, pinned, ...popover }: HoverPanelProps) {
  const [isOpen = false, setOpen] = useControllableValue({
    isControlled: open !== undefined,
    value: open,
    onChange: onOpenChange,
  });
  const timer = useTimer();
  const enter = () => {
    timer.stop();
    if (!isOpen) setOpen(true);
  };
  const leave = () => {
    if (!pinned) timer.start(() => setOpen(false), CLOSE_DELAY_MS);
  };
  return (
    // React passes the pointer events of the popover's portal on to this element too.
    <span
      style={{ display: 'inline-flex' }}
      onPointerEnter={enter}
      onPointerLeave={({ pointerType }) => pointerType !== 'touch' && leave()}
    >
      <Popover {...popover} trigger="click" clickToClose={false} open={isOpen} onOpenChange={setOpen}>
        {children}
      </Popover>
    </span>
  );
}
