/*
 * Turns selected values into option records, in the order of the values, and remembers the result
 * for values whose option is later missing.
 */
import { useState } from 'react';
import type { SelectOptionRecord } from './select-options';

/** Returns the records of the selected values. An option that was filtered out retains its last record. */
export function useSelectedOptions(
  options: readonly SelectOptionRecord[],
  values: readonly string[],
): readonly SelectOptionRecord[] {
  const [last, setLast] = useState<readonly SelectOptionRecord[]>([]);
  const find = (list: readonly SelectOptionRecord[], value: string) =>
    list.find((option) => option.value === value);
  // A value found in neither list, such as a preset one without an option, is shown with itself as
  // the label.
  const selected = values.map(
    (value) => find(options, value) ?? find(last, value) ?? { value, label: value, disabled: false },
  );
  // Setting state while rendering makes React render again at once, so this check is what ends the
  // loop.
  if (isSame(selected, last)) return last;
  setLast(selected);
  return selected;
}

const isSame = (a: readonly SelectOptionRecord[], b: readonly SelectOptionRecord[]): boolean =>
  a.length === b.length &&
  a.every(({ value, label, disabled }, i) => {
    const other = b[i];
    return other?.value === value && other.label === label && other.disabled === disabled;
  });
