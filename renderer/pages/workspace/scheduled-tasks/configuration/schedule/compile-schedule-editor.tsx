import './compile-schedule-editor.css';
import { isComposing } from '@ui-base/controls/is-composing';
import { type ScheduleDraft, scheduleErrors, WEEKDAYS, withMode } from '@workspace-ui/compile/schedule';
import { FormField } from '@workspace-ui/components/fields/form-field';
import { ScheduleModeRadios } from '@workspace-ui/components/schedule-controls/schedule-mode-radios';
import { ScheduleTimeField } from '@workspace-ui/components/schedule-controls/schedule-time-field';
import { WeekdaySelect } from '@workspace-ui/components/schedule-controls/weekday-select';
import { useId, useState } from 'react';
import { useTranslate } from '../../frame/text-contexts';
import { weekdayName } from '../../model/schedule-label';
import type { Translate } from '../../model/translate';

interface CompileScheduleEditorProps {
  value: ScheduleDraft;
  disabled?: boolean;
  /** Shows the value's errors at once. Otherwise they show when the user leaves the field. */
  showsErrors?: boolean;
  /** The name of the zone in which the server runs the schedule, if that isn't Beijing time. */
  timezone?: string;
  onChange(value: ScheduleDraft): void;
}

export function CompileScheduleEditor(props: CompileScheduleEditorProps) {
  const { value, disabled = false, showsErrors = false, timezone, onChange } = props;
  const { t } = useTranslate();
  const id = `compile-schedule-${useId()}`;
  // Holding the value instead of a flag makes the next change clear the errors.
  const [checkedValue, setCheckedValue] = useState<ScheduleDraft>();
  const errors = showsErrors || checkedValue === value ? errorTexts(value, t) : {};
  const timeLabel = t('halvetbot_compile_schedule_time', {}, '更新时间');
  const zoneNote = timezone
    ? t('compile_schedule_explicit_timezone', { timezone }, '按 {timezone} 时区执行，精确到分钟。')
    : t('halvetbot_compile_schedule_timezone', {}, '按北京时间（UTC+8）执行，精确到分钟。');

  return (
    <div
      className="kx-compile-schedule-editor"
      onBlurCapture={() => setCheckedValue(value)}
      onKeyDownCapture={(event) =>
        event.key === 'Enter' && !isComposing(event.nativeEvent) && setCheckedValue(value)
      }
    >
      <FormField id={`${id}-mode`} label={t('halvetbot_compile_schedule_frequency', {}, '更新频次')} group>
        {(control) => (
          <ScheduleModeRadios
            control={control}
            value={value.mode}
            labels={{
              daily: t('halvetbot_compile_schedule_daily', {}, '每日'),
              weekly: t('halvetbot_compile_schedule_weekly', {}, '每周'),
              none: t('halvetbot_compile_schedule_none', {}, '不更新'),
            }}
            disabled={disabled}
            onChange={(mode) => onChange(withMode(value, mode))}
          />
        )}
      </FormField>
      {value.mode !== 'none' && (
        <FormField
          id={`${id}-time`}
          label={timeLabel}
          descriptionFirst
          description={zoneNote}
          error={errors.weekday ?? errors.time}
        >
          {(control) => (
            <>
              <span id={`${id}-weekday-label`} hidden>
                {t('halvetbot_compile_schedule_weekday', {}, '更新日期')}
              </span>
              {value.mode === 'weekly' && (
                <WeekdaySelect
                  control={{
                    id: `${id}-weekday`,
                    'aria-labelledby': `${id}-weekday-label`,
                    'aria-describedby': errors.weekday && control['aria-describedby'],
                    'aria-invalid': errors.weekday ? true : undefined,
                  }}
                  value={value.weekday}
                  names={WEEKDAYS.map((weekday) => weekdayName(weekday, t))}
                  placeholder={t('halvetbot_compile_schedule_weekday_input', {}, '星期')}
                  disabled={disabled}
                  onChange={(weekday) => onChange({ ...value, weekday })}
                />
              )}
              <ScheduleTimeField
                control={{ ...control, 'aria-invalid': errors.time ? true : undefined }}
                value={value.time ?? ''}
                labels={{
                  time: timeLabel,
                  hour: t('schedule_time_hour', {}, '小时'),
                  minute: t('schedule_time_minute', {}, '分钟'),
                }}
                disabled={disabled}
                onChange={(time) => onChange({ ...value, time })}
              />
            </>
          )}
        </FormField>
      )}
    </div>
  );
}

function errorTexts(value: ScheduleDraft, t: Translate): { weekday?: string; time?: string } {
  const { weekday, time } = scheduleErrors(value);
  const timeTexts = {
    required: t('halvetbot_compile_schedule_time_required', {}, '请填写更新时间'),
    invalid: t('halvetbot_compile_schedule_time_invalid', {}, '请输入有效时间，格式为 HH:mm（00:00–23:59）'),
  };
  return {
    weekday: weekday && t('halvetbot_compile_schedule_weekday_required', {}, '请选择每周更新的日期'),
    time: time && timeTexts[time],
  };
}
