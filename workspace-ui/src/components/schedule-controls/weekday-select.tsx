/*
 * Lets the user pick a weekday by name. The select works with arrays of strings, so the weekday is
 * converted from a number on the way in and back to one on the way out.
 */
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';

interface WeekdaySelectProps {
  control: FieldControlProps;
  /** From 1 (Monday) to 7 (Sunday). */
  value: number | undefined;
  /** The seven day names, Monday first. */
  names: readonly string[];
  placeholder?: string;
  disabled: boolean;
  onChange(weekday: number): void;
}

export function WeekdaySelect({
  control,
  value,
  names,
  placeholder,
  disabled,
  onChange,
}: WeekdaySelectProps) {
  // A name's position plus one is its weekday: the third name has the value "3" and reports 3. The
  // order of the names therefore decides which number is reported.
  return (
    <Select
      {...control}
      aria-required
      disabled={disabled}
      placeholder={placeholder}
      value={value === undefined ? [] : [String(value)]}
      onChange={([weekday]) => onChange(Number(weekday))}
    >
      {names.map((name, index) => (
        <SelectOption key={name} value={String(index + 1)}>
          {name}
        </SelectOption>
      ))}
    </Select>
  );
}
