import { Button } from '@ui-base/controls/primitives/button';
import { RemoveIcon } from '@workspace-ui/icons/remove-icon';
import { type ReactNode, useEffect, useRef } from 'react';
import { isFocusLost } from './field-focus';

interface InteractionHeaderProps {
  id: string;
  title: ReactNode;
  labels: { cancel: string };
  disabled: boolean;
  onCancel?(): void;
  /** Given while the card's answer is checked and sent. The close button then stops that. */
  onStop?(): void;
}

export function InteractionHeader(props: InteractionHeaderProps) {
  const { id, title, labels, disabled, onCancel, onStop } = props;
  const heading = useRef<HTMLHeadingElement>(null);

  // A card replaces the composer or the previous card, and the keyboard focus is lost with it.
  useEffect(() => {
    if (isFocusLost()) heading.current?.focus({ preventScroll: true });
  }, []);

  return (
    <div className="kx-halvet-bot__interaction-header">
      <h3 ref={heading} id={id} tabIndex={-1} className="kx-halvet-bot__interaction-title">
        {title}
      </h3>
      {onCancel && (
        <Button
          variant="text"
          size="small"
          className="kx-halvet-bot__interaction-close"
          aria-label={labels.cancel}
          disabled={disabled && !onStop}
          onClick={onStop ?? onCancel}
        >
          <RemoveIcon width={14} height={14} aria-hidden="true" />
        </Button>
      )}
    </div>
  );
}
