/*
 * Offers the schedule modes as one radio group. The component keeps no state: the checked radio
 * follows the value from the parent, and a choice only reports its mode through the callback.
 */
import './schedule-mode-radios.css';
import { classNames } from '@ui-base/text/class-names';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { Radio } from '@workspace-ui/components/fields/radio';
import type { ScheduleMode } from '../../compile/schedule';

interface ScheduleModeRadiosProps {
  control: FieldControlProps;
  /** Without it, no mode is chosen yet. */
  value: ScheduleMode | undefined;
  labels: Record<ScheduleMode, string>;
  disabled: boolean;
  className?: string;
  onChange(mode: ScheduleMode): void;
}

/**
 * Sets the order on screen, with the mode that has no schedule last.
 */
const MODES = ['daily', 'weekly', 'none'] as const;

export function ScheduleModeRadios(props: ScheduleModeRadiosProps) {
  const { control, value, labels, disabled, className, onChange } = props;
  // The control's id doubles as the radios' shared name, so two groups on one page need different
  // ids to stay independent.
  return (
    <div {...control} role="radiogroup" className={classNames('kx-schedule-modes', className)}>
      {MODES.map((mode) => (
        <Radio
          key={mode}
          name={control.id}
          value={mode}
          checked={value === mode}
          disabled={disabled}
          onChange={() => onChange(mode)}
        >
          {labels[mode]}
        </Radio>
      ))}
    </div>
  );
}
