/*
 * Holds the rules for answers to question requests, without any UI. One function makes the
 * starting answer, one checks an answer and returns a code or undefined, and one decides which
 * errors survive an edit.
 */
import { scheduleErrors } from '@workspace-ui/compile/schedule';
import { randomDailyTime } from '@workspace-ui/compile/time-value';
import type {
  InteractionOption,
  QuestionAnswer,
  QuestionRequest,
  ScheduleValue,
} from '../interaction-request';
import type { FieldErrors } from './interaction-fields';

/** Each code is also the key of its text in `interactionTexts`. */
export type ValidationCode = 'required' | 'timeInvalid' | 'weekdayRequired';

/**
 * Names the field where the error of each code belongs.
 */
export const FIELD_OF_CODE = { required: 'value', timeInvalid: 'time', weekdayRequired: 'weekday' } as const;

/**
 * Falls back from `value` to `id`. An option with value `x` and id `a` is therefore answered with
 * `x`, and `a` doesn't match it.
 */
export const optionValue = (option: InteractionOption): string => option.value ?? option.id ?? '';

export function initialInteractionAnswer(request: QuestionRequest): QuestionAnswer | undefined {
  if (request.kind === 'schedule') {
    const schedule = request.initialValue;
    // A schedule that runs but has no time gets a random one, so two calls may return different
    // answers.
    const needsTime = schedule.mode !== 'none' && !schedule.time;
    return { kind: 'schedule', value: needsTime ? { ...schedule, time: randomDailyTime() } : schedule };
  }
  // Text starts as an empty string. Other kinds without an initial value start with no answer,
  // which validation reports as `required`.
  const value = request.initialValue ?? (request.kind === 'text' ? '' : undefined);
  return value === undefined ? undefined : { kind: request.kind, value };
}

export function validateInteractionAnswer(
  request: QuestionRequest,
  answer: QuestionAnswer | undefined,
): ValidationCode | undefined {
  // Catches a missing answer as well as one left over from a request of another kind.
  if (answer?.kind !== request.kind) return 'required';
  if (answer.kind === 'schedule') return validateSchedule(answer.value);
  return acceptsText(request, answer.value) ? undefined : 'required';
}

/** Returns the errors that still apply after an edit: those of the schedule fields that didn't change. */
export function remainingErrors(
  errors: FieldErrors,
  before: QuestionAnswer | undefined,
  after: QuestionAnswer,
): FieldErrors {
  // A change of mode drops all errors. Otherwise, moving the time from 09:00 to 10:00 clears the
  // time error and keeps the one for the weekday.
  if (before?.kind !== 'schedule' || after.kind !== 'schedule') return {};
  if (before.value.mode !== after.value.mode) return {};
  return {
    mode: errors.mode,
    time: before.value.time === after.value.time ? errors.time : undefined,
    weekday: before.value.weekday === after.value.weekday ? errors.weekday : undefined,
  };
}

function validateSchedule(schedule: ScheduleValue): ValidationCode | undefined {
  const { time, weekday } = scheduleErrors(schedule);
  // Only one code is returned, so an invalid time hides a missing weekday until it is corrected.
  if (time) return 'timeInvalid';
  return weekday && 'weekdayRequired';
}

function acceptsText(request: QuestionRequest, value: string): boolean {
  const isBlank = value.trim() === '';
  switch (request.kind) {
    case 'choice':
      // Any text that isn't blank passes when custom input is allowed. Blank text must still match
      // an option.
      if (request.allowCustomInput && !isBlank) return true;
      return request.options.some((option) => optionValue(option) === value);
    // Repair options are matched by `id` alone, without the fallback of `optionValue`.
    case 'repair':
      return request.options.some(({ id }) => id === value);
    case 'text':
      return request.required === false || !isBlank;
    default:
      return false;
  }
}
