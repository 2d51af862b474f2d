/*
 * Renders a small select for a single filter, showing its name and the label of the current
 * choice. The parent owns the value: a choice is reported through `onChange`, and the display
 * changes when the new `value` comes back.
 */
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';

interface ConflictFilterProps<Value extends string> {
  name: string;
  /**
   * Must be a key of `labels`, since the visible text and the accessible name are both looked up
   * with it.
   */
  value: Value;
  /** The choices, in menu order. */
  labels: Record<Value, string>;
  className?: string;
  onChange(value: Value): void;
}

export function ConflictFilter<Value extends string>({
  name,
  value,
  labels,
  className,
  onChange,
}: ConflictFilterProps<Value>) {
  const emit = useEmitEvent();
  return (
    <Select
      variant="simple"
      size="small"
      alignment="end"
      className={classNames('kx-wiki-dashboard__severity-filter', className)}
      popupClassName="kx-wiki-dashboard__severity-popover"
      listboxClassName="kx-wiki-dashboard__severity-menu"
      aria-label={`${name}: ${labels[value]}`}
      value={[value]}
      renderValue={() => (
        <>
          {name} <span className="kx-wiki-dashboard__filter-value">{labels[value]}</span>
        </>
      )}
      onChange={([chosen]) => {
        emit('wiki_dashboard_filter_change');
        // `Select` works with arrays, so the first entry is the choice. The cast relies on the
        // options being built from the keys of `labels`.
        onChange(chosen as Value);
      }}
    >
      {Object.entries<string>(labels).map(([option, label]) => (
        <SelectOption key={option} value={option}>
          {label}
        </SelectOption>
      ))}
    </Select>
  );
}
