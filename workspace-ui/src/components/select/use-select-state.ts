/*
 * Keeps the selection and the open flag of a select, preferring the caller's value and open over
 * its own state. Changes pass through update and setOpen, which report to the caller only when
 * something really differs.
 */
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { type RefObject, useEffect, useState } from 'react';

export interface SelectStateOptions {
  /** The chosen values, also of a single select, which has at most one. */
  value?: readonly string[];
  defaultValue?: readonly string[];
  onChange?(value: string[]): void;
  multiple?: boolean;
  disabled?: boolean;
  open?: boolean;
  onOpenChange?(open: boolean): void;
}

/** Manages the selection and the open state, each either controlled or uncontrolled. */
export function useSelectState(trigger: RefObject<HTMLElement | null>, options: SelectStateOptions) {
  const { value, defaultValue = [], onChange, multiple, disabled, onOpenChange } = options;
  const [ownValues, setOwnValues] = useState(defaultValue);
  const [ownOpen, setOwnOpen] = useState(false);
  const isEnabled = useSurfaceActive() && !disabled;
  // A disabled select stays closed even when the caller passes open as true.
  const open = isEnabled && (options.open ?? ownOpen);
  const given = value ?? ownValues;
  const values = multiple ? given : given.slice(0, 1);

  useEffect(() => {
    // Clears the stored flag so that the list doesn't reopen by itself once enabled again.
    if (!isEnabled) setOwnOpen(false);
  }, [isEnabled]);

  const setOpen = (next: boolean) => {
    if (!isEnabled || next === open) return;
    setOwnOpen(next);
    onOpenChange?.(next);
  };
  const close = () => {
    // Focus moves before the list disappears, so it isn't lost with the focused option.
    if (isEnabled) trigger.current?.focus();
    setOpen(false);
  };
  const update = (next: string[]) => {
    if (disabled) return;
    setOwnValues(next);
    const isSame = next.length === values.length && next.every((chosen, i) => chosen === values[i]);
    if (!isSame) onChange?.(next);
  };
  const remove = (removed: string) => update(values.filter((chosen) => chosen !== removed));
  // With several values, ['a', 'b'] becomes ['b'] on choosing 'a' and ['a', 'b', 'c'] on choosing
  // 'c'.
  const choose = (chosen: string) => {
    if (!multiple) {
      close();
      update([chosen]);
    } else if (values.includes(chosen)) remove(chosen);
    else update([...values, chosen]);
  };
  return { values, open, setOpen, close, remove, choose };
}
