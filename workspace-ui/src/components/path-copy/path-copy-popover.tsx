/*
 * Decides when a copy button's bubble is open and whether it shows the hint or the result. Hover,
 * keyboard focus, feedback and a pending repeat copy can each open it, while a dismissal or
 * `disabled` overrides them all. Trigger events and changes of `feedback` feed the dismissal
 * state, which outlasts the confirmation until the pointer or focus returns. A separate, visually
 * hidden status element carries the result for screen readers.
 */
import '@ui-base/theme/visually-hidden.css';
import './path-copy-popover.css';
import { useEscapeLayer } from '@ui-base/controls/floating/escape-layers';
import { POPOVER_LAYERS, Popover } from '@ui-base/controls/floating/popover';
import { useArrowTracking } from '@ui-base/controls/floating/use-arrow-tracking';
import { type TriggerElement, useTrigger } from '@ui-base/controls/floating/use-trigger';
import { type FocusEvent, useRef, useState } from 'react';

export interface PathCopyPopoverProps {
  /** The button that copies. */
  children: TriggerElement;
  /** The tooltip that describes the button. */
  label: string;
  /** The result of the copy, while it should be displayed. */
  feedback?: string;
  disabled?: boolean;
}

/** Shows a copy button's tooltip, and a short confirmation in its place after a copy. */
export function PathCopyPopover({ children, label, feedback, disabled = false }: PathCopyPopoverProps) {
  const anchor = useRef<HTMLElement>(null);
  const textRef = useArrowTracking(anchor, 'x', '--kx-ui-path-copy-arrow-x');
  const [isHovered, setHovered] = useState(false);
  const [isFocused, setFocused] = useState(false);
  const { isDismissed, isClicked, dismiss, lift, click, leave } = useHintDismissal(feedback);
  // Dismissal must outrank hover: after a confirmation the pointer is usually still on the button,
  // and the hint would otherwise reappear at once.
  const isShown = !disabled && !isDismissed && (Boolean(feedback) || isClicked || isFocused || isHovered);

  useEscapeLayer(isShown, ({ target }) => {
    const element = anchor.current;
    const layer = element?.closest(POPOVER_LAYERS) ?? element;
    // Escape pressed outside the surrounding layer isn't handled here, so false is returned and
    // the hint stays open.
    if (!layer?.contains(target as Node)) return false;
    dismiss();
    return true;
  });

  const button = useTrigger(children, anchor, {
    onMouseEnter: lift,
    onMouseLeave: leave,
    onFocus: ({ currentTarget }: FocusEvent) => {
      lift();
      // A mouse click also focuses the button, but usually without `:focus-visible`. Counting it
      // would keep the hint open after the pointer has left.
      setFocused(currentTarget.matches(':focus-visible'));
    },
    onBlur: () => setFocused(false),
    onClick: click,
  });

  return (
    <>
      <span className="kx-path-copy-status kx-visually-hidden" role="status">
        {feedback}
      </span>
      <Popover
        content={
          <span ref={textRef} className="kx-path-copy-popover__text">
            {feedback ?? label}
          </span>
        }
        placement="top"
        portalWithinModal
        open={isShown}
        onOpenChange={setHovered}
        disabled={disabled}
        role={feedback ? 'presentation' : 'tooltip'}
        ariaHidden={Boolean(feedback)}
        className={`kx-path-copy-popover ${feedback ? 'kx-path-copy-feedback' : 'kx-path-copy-hint'}`}
      >
        {button}
      </Popover>
    </>
  );
}

/** Hides the tooltip after a confirmation ends, until the user returns to the button. */
function useHintDismissal(feedback?: string) {
  // Keeps the last seen `feedback` beside the flags, so that a change of the prop can be noticed
  // during render.
  const [state, setState] = useState({ feedback, isDismissed: false, isClicked: false });
  let current = state;
  // When feedback ends, the hint is dismissed unless a click during it started another copy; in
  // that case `isClicked` survives and keeps the bubble open. When feedback arrives, both flags
  // are cleared, so even a dismissed bubble shows the new result.
  if (state.feedback !== feedback) {
    current = {
      feedback,
      isDismissed: !feedback && !state.isClicked,
      isClicked: !feedback && state.isClicked,
    };
    // Setting state during render is allowed here because the stored feedback then equals the
    // prop, which ends the repetition. An effect would let the hint flash up for a moment first.
    setState(current);
  }
  const update = (change: Partial<typeof state>) => setState((latest) => ({ ...latest, ...change }));
  return {
    ...current,
    dismiss: () => update({ isDismissed: true }),
    lift: () => update({ isDismissed: false }),
    // A click during feedback starts another copy, whose result is still pending.
    click: () => update({ isDismissed: false, isClicked: Boolean(feedback) }),
    // Leaving gives up waiting for the second result but doesn't lift a dismissal.
    leave: () => update({ isClicked: false }),
  };
}
