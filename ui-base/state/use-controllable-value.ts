import { useState } from 'react';

interface ControllableValue<T> {
  /** Whether the owner gave a value, which may be `undefined`. */
  isControlled: boolean;
  value: T | undefined;
  defaultValue?: T;
  onChange?(value: T): void;
}

/** Returns the owner's value, or else the component's own. Every change is reported through `onChange`. */
export function useControllableValue<T>({
  isControlled,
  value,
  defaultValue,
  onChange,
}: ControllableValue<T>) {
  const [own, setOwn] = useState(defaultValue);
  const change = (next: T) => {
    if (!isControlled) setOwn(next);
    onChange?.(next);
  };
  return [isControlled ? value : own, change] as const;
}
