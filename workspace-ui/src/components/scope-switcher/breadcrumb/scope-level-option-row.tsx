/*
 * Draws one option of a level as a button, with the search text highlighted in its label. A
 * disabled option shows a lock, and its reason in a tooltip if it has one; an enabled option
 * reports its value when clicked.
 */
import '@ui-base/controls/floating/choice.css';
import { Tooltip } from '@ui-base/controls/tooltip/tooltip';
import { KeywordHighlight } from '@workspace-ui/components/scope-switcher/keyword-highlight';
import { CheckGlyph, LockIcon } from '@workspace-ui/icons/interface-icons';
import type { ReactNode } from 'react';
import type { ScopeLevelOption } from './scope-level';

interface ScopeLevelOptionRowProps {
  option: ScopeLevelOption;
  icon?: ReactNode;
  keyword: string;
  isSelected: boolean;
  onSelect(value: string): void;
}

export function ScopeLevelOptionRow({
  option,
  icon,
  keyword,
  isSelected,
  onSelect,
}: ScopeLevelOptionRowProps) {
  const { label, value, disabled = false, disabledReason } = option;
  // A disabled option with a reason stays focusable, so that the reason can be read.
  const isReachable = !disabled || Boolean(disabledReason);
  // An option without a reason gets the real disabled attribute, which takes it out of the tab
  // order. One with a reason gets only aria-disabled, which doesn't block clicks, so leaving out
  // the click handler is what keeps it from being chosen. A selected option that is disabled shows
  // the lock and no check mark.
  return (
    <Tooltip content={disabled && disabledReason} placement="right">
      <button
        type="button"
        role="option"
        aria-selected={isSelected}
        aria-label={label}
        aria-disabled={disabled || undefined}
        disabled={!isReachable}
        title={label}
        className="kx-choice"
        onClick={disabled ? undefined : () => onSelect(value)}
      >
        {icon && <span className="kx-scope-level__icon">{icon}</span>}
        <span className="kx-scope-level__option-label">
          <KeywordHighlight keyword={keyword} text={label} className="kx-scope-level__match" />
        </span>
        {disabled && <LockIcon width={13} height={13} />}
        {isSelected && !disabled && <CheckGlyph width={14} height={14} className="kx-scope-level__check" />}
      </button>
    </Tooltip>
  );
}
