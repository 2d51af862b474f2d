/*
 * Renders the controls for a schedule draft: the mode first, then the weekday and the time as far
 * as the mode needs them. It holds no draft of its own, so an edit becomes visible only when the
 * parent passes the new draft back as `value`. The weekday appears for weekly schedules, the time
 * for daily and weekly ones. Without a draft just the mode is offered, with nothing preselected.
 */
import { useUiLocale } from '@ui-base/language/locale-context';
import { type ScheduleDraft, WEEKDAYS, withMode } from '@workspace-ui/compile/schedule';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { ScheduleModeRadios } from '@workspace-ui/components/schedule-controls/schedule-mode-radios';
import { ScheduleTimeField } from '@workspace-ui/components/schedule-controls/schedule-time-field';
import { WeekdaySelect } from '@workspace-ui/components/schedule-controls/weekday-select';
import { useId } from 'react';
import type { WorkflowTexts } from '../texts/workflow-texts';
import { weekdayName } from './schedule-text';

interface CompileScheduleFieldsProps {
  /** Absent for a schedule that the fields can't show. */
  value: ScheduleDraft | undefined;
  text: WorkflowTexts;
  disabled: boolean;
  /**
   * Receives a whole new draft and not only the changed part, since the weekday and time edits
   * copy the rest from `value`. The first choice of a mode without a draft starts from one that
   * holds that mode alone.
   */
  onChange(draft: ScheduleDraft): void;
}

export function CompileScheduleFields({ value, text, disabled, onChange }: CompileScheduleFieldsProps) {
  // Prefixes the ids of the fields, so that two mounted copies don't share any.
  const id = useId();
  const locale = useUiLocale();
  return (
    <div className="kx-compile-schedule">
      <FormField id={`${id}-frequency`} label={text.frequency} group>
        {(control) => (
          <ScheduleModeRadios
            control={control}
            value={value?.mode}
            labels={{ daily: text.daily, weekly: text.weekly, none: text.noSchedule }}
            disabled={disabled}
            onChange={(mode) => onChange(withMode(value ?? { mode }, mode))}
          />
        )}
      </FormField>
      {value?.mode === 'weekly' && (
        <FormField id={`${id}-weekday`} label={text.weekday}>
          {(control) => (
            <WeekdaySelect
              control={control}
              value={value.weekday}
              names={WEEKDAYS.map((weekday) => weekdayName(weekday, locale, 'short'))}
              placeholder={text.selectWeekday}
              disabled={disabled}
              onChange={(weekday) => onChange({ ...value, weekday })}
            />
          )}
        </FormField>
      )}
      {value && value.mode !== 'none' && (
        <FormField id={`${id}-time`} label={text.time}>
          {(control) => (
            <ScheduleTimeField
              control={control}
              value={value.time ?? ''}
              labels={text}
              disabled={disabled}
              onChange={(time) => onChange({ ...value, time })}
            />
          )}
        </FormField>
      )}
    </div>
  );
}
