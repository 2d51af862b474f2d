/*
 * Edits a schedule answer that the parent holds: radios choose the mode, and the weekday and time
 * controls appear only for the modes that use them. An edit of the time or weekday goes straight
 * to `onChange`. A change of mode goes through a draft in a ref, which keeps what the new mode
 * drops, and `answerFromDraft` then cuts the draft down to the fields of that mode.
 */
import { type ScheduleDraft, type ScheduleMode, withMode } from '@workspace-ui/compile/schedule';
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { ScheduleModeRadios } from '@workspace-ui/components/schedule-controls/schedule-mode-radios';
import { ScheduleTimeField } from '@workspace-ui/components/schedule-controls/schedule-time-field';
import { WeekdaySelect } from '@workspace-ui/components/schedule-controls/weekday-select';
import { useId, useRef } from 'react';
import type { ScheduleValue } from '../interaction-request';
import { InteractionField } from './interaction-field';
import type { FieldErrors, InteractionFields } from './interaction-fields';

interface ScheduleAnswerControlProps {
  value: ScheduleValue;
  timezone?: string;
  labels: InteractionTexts;
  disabled: boolean;
  fields?: InteractionFields;
  errors: FieldErrors;
  onChange(value: ScheduleValue): void;
}

export function ScheduleAnswerControl(props: ScheduleAnswerControlProps) {
  const { value, timezone, labels, disabled, fields, errors, onChange } = props;
  // A value in mode `none` carries no time, so the time falls back to an empty string.
  const { mode, time = '', weekday } = value;
  const id = useId();
  // The answer holds only what its mode uses. The draft remembers the rest for a switch back.
  const draft = useRef<ScheduleDraft>({ mode });

  const changeMode = (next: ScheduleMode) => {
    // The draft takes a field only from a mode that has it. Copying in mode `none` would overwrite
    // the remembered time with the empty fallback, and copying the weekday in mode `daily` would
    // erase it. From weekly 08:30 on day 3, a detour through `none` thus still finds 08:30 and 3
    // in the draft.
    if (mode !== 'none') draft.current.time = time;
    if (mode === 'weekly') draft.current.weekday = weekday;
    draft.current = withMode(draft.current, next);
    onChange(answerFromDraft(draft.current));
  };
  // The draft isn't touched here. `changeMode` reads the edited time and weekday from `value` when
  // the mode next changes.
  const changeTime = (next: string) => onChange({ ...value, time: next });
  const changeWeekday = (next: number | undefined) => onChange({ ...value, weekday: next });

  return (
    <div className="kx-halvet-bot__schedule" data-mode={mode}>
      <InteractionField
        id={`${id}-mode`}
        group
        config={fields?.mode}
        label={labels.scheduleFrequency}
        value={mode}
        error={errors.mode}
        disabled={disabled}
        onChange={changeMode}
      >
        {(control) => (
          <ScheduleModeRadios
            control={control}
            className="kx-halvet-bot__schedule-modes"
            value={mode}
            labels={{ daily: labels.scheduleDaily, weekly: labels.scheduleWeekly, none: labels.scheduleNone }}
            disabled={disabled}
            onChange={changeMode}
          />
        )}
      </InteractionField>
      {mode !== 'none' && (
        <div className="kx-halvet-bot__schedule-time-controls">
          {mode === 'weekly' && (
            <InteractionField
              id={`${id}-weekday`}
              config={fields?.weekday}
              label={labels.scheduleWeekday}
              value={weekday}
              error={errors.weekday}
              disabled={disabled}
              onChange={changeWeekday}
            >
              {(control) => (
                <WeekdaySelect
                  control={control}
                  value={weekday}
                  names={labels.weekdays}
                  disabled={disabled}
                  onChange={changeWeekday}
                />
              )}
            </InteractionField>
          )}
          <InteractionField
            id={`${id}-time`}
            config={fields?.time}
            label={labels.scheduleTime}
            value={time}
            error={errors.time}
            disabled={disabled}
            onChange={changeTime}
          >
            {(control) => (
              <ScheduleTimeField
                control={control}
                value={time}
                timezone={timezone}
                labels={{
                  time: labels.scheduleTime,
                  hour: labels.scheduleHour,
                  minute: labels.scheduleMinute,
                }}
                disabled={disabled}
                onChange={changeTime}
              />
            )}
          </InteractionField>
        </div>
      )}
    </div>
  );
}

/**
 * Leaves out the keys that the mode doesn't use, instead of setting them to undefined. The draft
 * `{ mode: 'daily', time: '08:30', weekday: 1 }` becomes `{ mode: 'daily', time: '08:30' }`.
 */
function answerFromDraft({ mode, time, weekday }: ScheduleDraft): ScheduleValue {
  if (mode === 'none') return { mode };
  return mode === 'daily' ? { mode, time } : { mode, time, weekday };
}
