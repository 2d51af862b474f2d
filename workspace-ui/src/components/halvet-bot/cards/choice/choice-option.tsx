/*
 * Draws one option as a label around a visually hidden radio input, so a click on the label picks
 * it and the browser still handles the keyboard. The label's text is checked for truncation, and
 * the tooltip has content only if the text is cut off and a tooltip was given.
 */
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { classNames } from '@ui-base/text/class-names';
import { useTextTruncation } from '@ui-base/text/use-text-truncation';
import type { InteractionOption } from '../interaction-request';

interface ChoiceOptionProps {
  option: InteractionOption;
  /**
   * Counts from 0; the badge shows index + 1, so the first option reads 1.
   */
  index: number;
  /**
   * Has to be the same for all options of a group, or the browser would not treat them as one set.
   */
  name: string;
  checked: boolean;
  disabled: boolean;
  /** With a tooltip, the label keeps to one line. A description always wraps. */
  tooltip?: string;
  onSelect(): void;
}

export function ChoiceOption({
  option,
  index,
  name,
  checked,
  disabled,
  tooltip,
  onSelect,
}: ChoiceOptionProps) {
  const label = useTextTruncation(option.label);

  const choice = (
    <Tooltip className="kx-halvet-bot__option-tooltip" content={label.truncated && tooltip}>
      <label
        className={classNames(
          'kx-halvet-bot__interaction-option',
          checked && 'kx-halvet-bot__interaction-option--selected',
          tooltip && 'kx-halvet-bot__interaction-path-option',
        )}
      >
        <input
          type="radio"
          className="kx-visually-hidden"
          name={name}
          checked={checked}
          disabled={disabled}
          onChange={onSelect}
        />
        <span className="kx-halvet-bot__interaction-index" aria-hidden="true">
          {index + 1}
        </span>
        <span className="kx-halvet-bot__interaction-option-content">
          <span ref={label.ref} className={tooltip && 'kx-halvet-bot__interaction-path'}>
            {option.label}
          </span>
          {option.description && (
            <span className="kx-halvet-bot__interaction-description">{option.description}</span>
          )}
          {option.code && <code>{option.code}</code>}
        </span>
      </label>
    </Tooltip>
  );
  // The action sits beside the label, not in it, so using it doesn't pick the option.
  if (!option.action) return choice;
  return (
    <div className="kx-halvet-bot__interaction-option-row">
      {choice}
      {option.action}
    </div>
  );
}
