import { useUiLocale } from '@ui-base/language/locale-context';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { Radio } from '@workspace-ui/components/fields/radio';
import { Select } from '@workspace-ui/components/select/select';
import { SelectOption } from '@workspace-ui/components/select/select-option';
import { TimePickerField } from '@workspace-ui/components/time-picker/time-picker';
import { useId } from 'react';
import type { WorkflowTexts } from '../texts/workflow-texts';
import { type ScheduleDraft, weekdayName, withMode } from './schedule-draft';

interface CompileScheduleFieldsProps {
  value: ScheduleDraft;
  text: WorkflowTexts;
  disabled: boolean;
  onChange(draft: ScheduleDraft): void;
}

const WEEKDAYS = [1, 2, 3, 4, 5, 6, 7];

export function CompileScheduleFields({ value, text, disabled, onChange }: CompileScheduleFieldsProps) {
  const id = useId();
  const locale = useUiLocale();
  const modeRadio = (mode: ScheduleDraft['mode'], label: string) => (
    <Radio
      name={id}
      value={mode}
      checked={value.mode === mode}
      disabled={disabled}
      onChange={() => onChange(withMode(value, mode))}
    >
      {label}
    </Radio>
  );
  return (
    <div className="kx-compile-schedule">
      <FormField id={`${id}-frequency`} label={text.frequency} group>
        {() => (
          <div className="kx-compile-schedule__frequency">
            {modeRadio('daily', text.daily)}
            {modeRadio('weekly', text.weekly)}
            {modeRadio('none', text.noSchedule)}
          </div>
        )}
      </FormField>
      {value.mode === 'weekly' && (
        <FormField id={`${id}-weekday`} label={text.weekday}>
          {(control) => (
            <Select
              {...control}
              aria-required
              disabled={disabled}
              placeholder={text.selectWeekday}
              value={[String(value.weekday)]}
              onChange={([weekday]) => onChange({ ...value, weekday: Number(weekday) })}
            >
              {WEEKDAYS.map((weekday) => (
                <SelectOption key={weekday} value={String(weekday)}>
                  {weekdayName(weekday, locale, 'short')}
                </SelectOption>
              ))}
            </Select>
          )}
        </FormField>
      )}
      {value.mode !== 'none' && (
        <FormField id={`${id}-time`} label={text.time}>
          {(control) => (
            <TimePickerField
              {...control}
              name="schedule-time"
              required
              pattern="([01][0-9]|2[0-3]):[0-5][0-9]"
              disabled={disabled}
              hourLabel={text.hour}
              minuteLabel={text.minute}
              value={value.time}
              onChange={(time) => onChange({ ...value, time })}
            />
          )}
        </FormField>
      )}
    </div>
  );
}
