import { useState } from 'react';

/** The open state of a field's picker. Disabling the field closes it, and enabling the field doesn't reopen it. */
export function usePickerOpen(disabled: boolean): [isOpen: boolean, setOpen: (open: boolean) => void] {
  const [isOpen, setOpen] = useState(false);
  if (disabled && isOpen) setOpen(false);
  return [isOpen, setOpen];
}
