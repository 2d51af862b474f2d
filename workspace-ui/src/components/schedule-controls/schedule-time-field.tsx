/*
 * Wraps the time picker as a required field whose value the parent holds, and describes it by the
 * form's own text and a hidden timezone.
 */
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { TimePickerField } from '@workspace-ui/components/time-picker/time-picker';

interface ScheduleTimeFieldProps {
  control: FieldControlProps;
  value: string;
  labels: { time: string; hour: string; minute: string };
  /** Announced to assistive technology only. */
  timezone?: string;
  disabled: boolean;
  onChange(time: string): void;
}

export function ScheduleTimeField(props: ScheduleTimeFieldProps) {
  const { control, value, labels, timezone, disabled, onChange } = props;
  // An id of "start" gives "start-timezone". Without a timezone this is empty and the filter below
  // drops it, which leaves the control's own description or no attribute at all.
  const timezoneId = timezone && `${control.id}-timezone`;
  // The pattern matches 00:00 to 23:59 with two-digit hours, so 07:30 fits and 7:30 doesn't. A
  // hidden element can still serve as a description when it is referenced by its id.
  return (
    <>
      <TimePickerField
        {...control}
        name="schedule-time"
        required
        pattern="([01][0-9]|2[0-3]):[0-5][0-9]"
        aria-label={labels.time}
        aria-describedby={[timezoneId, control['aria-describedby']].filter(Boolean).join(' ') || undefined}
        hourLabel={labels.hour}
        minuteLabel={labels.minute}
        disabled={disabled}
        value={value}
        onChange={onChange}
      />
      {timezone && (
        <span id={timezoneId} hidden>
          {timezone}
        </span>
      )}
    </>
  );
}
