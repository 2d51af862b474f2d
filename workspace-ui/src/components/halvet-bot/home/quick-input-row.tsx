/*
 * Draws one button for each quick input and reports the chosen item to its owner, which puts the
 * prompt into the draft. A description appears in a tooltip, either the built-in one or one that
 * the host renders around the button.
 */
import { Button } from '@ui-base/controls/primitives/button';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { Fragment, useId } from 'react';
import type { QuickInputItem, QuickInputProps } from './quick-input-item';

export interface QuickInputRowProps extends QuickInputProps {
  disabled: boolean;
}

export function QuickInputRow({
  quickInputs,
  disabled,
  onQuickInputSelect,
  renderQuickInputTooltip,
}: QuickInputRowProps) {
  // Hooks must run on every render, so this comes before the early return.
  const rowId = useId();
  if (!quickInputs?.length) return null;

  const renderItem = (item: QuickInputItem, position: number) => {
    const { description } = item;
    // Set only with the built-in tooltip, because only then is the hidden element with this id
    // rendered.
    const descriptionId = description && !renderQuickInputTooltip ? `${rowId}-${position}` : undefined;
    const button = (
      <Button
        className="kx-halvet-bot__quick-input"
        disabled={disabled}
        aria-describedby={descriptionId}
        onClick={() => onQuickInputSelect?.(item)}
      >
        {item.icon && <span className="kx-halvet-bot__quick-input-icon">{item.icon}</span>}
        <span className="kx-halvet-bot__quick-input-label">{item.label}</span>
      </Button>
    );
    if (!description) return button;
    if (renderQuickInputTooltip) return renderQuickInputTooltip(button, description);
    // The hidden copy lets screen readers announce the description without the tooltip being open.
    return (
      <>
        <Tooltip content={description}>{button}</Tooltip>
        <span id={descriptionId} hidden>
          {description}
        </span>
      </>
    );
  };

  return (
    <div className="kx-halvet-bot__quick-inputs">
      {quickInputs.map((item, position) => (
        <Fragment key={item.id}>{renderItem(item, position)}</Fragment>
      ))}
    </div>
  );
}
