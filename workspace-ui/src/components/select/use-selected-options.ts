import { useState } from 'react';
import type { SelectOptionRecord } from './select-options';

/** The records of the chosen values. One whose option has gone, as after a search, is kept as it was last. */
export function useSelectedOptions(
  options: readonly SelectOptionRecord[],
  values: readonly string[],
): readonly SelectOptionRecord[] {
  const [last, setLast] = useState<readonly SelectOptionRecord[]>([]);
  const find = (list: readonly SelectOptionRecord[], value: string) =>
    list.find((option) => option.value === value);
  const selected = values.map(
    (value) => find(options, value) ?? find(last, value) ?? { value, label: value, disabled: false },
  );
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
