/*
 * Renders one option as a button that reads the selected values from `SelectContext` and reports a
 * click to its `choose`. The option keeps no state: whether it is selected follows from the
 * context's values.
 */
import '@ui-base/controls/floating/choice.css';
import { classNames } from '@ui-base/text/class-names';
import { CheckIcon } from '@workspace-ui/icons/interface-icons';
import { type ComponentProps, createContext, type ReactNode, useContext } from 'react';

/** The context that the list provides to its options. */
export const SelectContext = createContext<{ values: readonly string[]; choose(value: string): void }>({
  values: [],
  // Outside a list there is no provider, so an option shows as unselected and a click chooses
  // nothing.
  choose: () => {},
});

export interface SelectOptionProps extends ComponentProps<'button'> {
  value: string;
  /** Shown for the selected option instead of its children. */
  label?: ReactNode;
}

/**
 * `label` is taken out here so that it does not reach the DOM button; `collectSelectOptions` reads
 * it from the element's props instead.
 */
export function SelectOption({
  value,
  label: _shownOutside,
  className,
  onClick,
  children,
  ...button
}: SelectOptionProps) {
  const { values, choose } = useContext(SelectContext);
  const isSelected = values.includes(value);
  return (
    <button
      {...button}
      type="button"
      role="option"
      aria-selected={isSelected}
      tabIndex={-1}
      className={classNames('kx-choice kx-select__option', className)}
      onClick={(event) => {
        // The option's own handler runs first and can veto the choice with `preventDefault()`.
        onClick?.(event);
        if (!event.defaultPrevented) choose(value);
      }}
    >
      <span className="kx-select__option-content">{children}</span>
      <span className="kx-select__check">{isSelected && <CheckIcon width={14} height={14} />}</span>
    </button>
  );
}
