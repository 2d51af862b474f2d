import { Checkbox } from '@workspace-ui/components/checkbox/checkbox';
import { Radio } from '@workspace-ui/components/fields/radio';
import type { MouseEvent, ReactNode } from 'react';

interface ScopeChoiceProps {
  groupName: string;
  multiple: boolean;
  checked: boolean;
  indeterminate?: boolean;
  disabled?: boolean;
  title?: string;
  onToggle(): void;
  children: ReactNode;
}

/** A checkbox where several scopes are allowed, else a radio that a second click clears. */
export function ScopeChoice(props: ScopeChoiceProps) {
  const { groupName, multiple, checked, indeterminate, disabled, title, onToggle, children } = props;
  if (multiple) {
    return (
      <Checkbox
        checked={checked}
        indeterminate={indeterminate}
        disabled={disabled}
        title={title}
        onChange={onToggle}
      >
        {children}
      </Checkbox>
    );
  }
  // A checked radio reports no change, only the click.
  const clear = ({ target }: MouseEvent) => checked && target instanceof HTMLInputElement && onToggle();
  return (
    <Radio name={groupName} checked={checked} title={title} onChange={onToggle} onClick={clear}>
      {children}
    </Radio>
  );
}
