import type { ScheduleMode } from '@workspace-ui/compile/schedule';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import type { ReactNode } from 'react';
import type { InteractionAnswer } from '../interaction-request';

export interface FieldState<Value = string> {
  value: Value;
  disabled: boolean;
  error?: ReactNode;
  controlProps: FieldControlProps;
  onChange(value: Value): void;
}

export type FieldRenderer<Value = string> = (field: FieldState<Value>) => ReactNode;

export interface InteractionFieldConfig<Value = string> {
  label?: ReactNode;
  description?: ReactNode;
  /** Replaces the built-in control. */
  render?: FieldRenderer<Value>;
  /** Runs on submission, and returns the error to show, if any. */
  validate?(
    value: Value,
    answer: InteractionAnswer,
    options: { signal: AbortSignal },
  ): ReactNode | Promise<ReactNode>;
}

/** A schedule card has the fields `mode`, `time` and `weekday`. Every other card has only `value`. */
export interface InteractionFields {
  value?: InteractionFieldConfig;
  mode?: InteractionFieldConfig<ScheduleMode>;
  time?: InteractionFieldConfig;
  weekday?: InteractionFieldConfig<number | undefined>;
}

export type FieldErrors = Partial<Record<keyof InteractionFields, ReactNode>>;

const retained = new WeakSet<object>();

/** Marks a renderer whose content stays mounted, and so keeps its state, while the panel is hidden. */
export function retainFieldRenderer<Value = string>(render: FieldRenderer<Value>): FieldRenderer<Value> {
  retained.add(render);
  return render;
}

export const isRetainedRenderer = (render: object): boolean => retained.has(render);

export async function runFieldValidators(
  fields: InteractionFields | undefined,
  answer: InteractionAnswer,
  signal: AbortSignal,
): Promise<FieldErrors> {
  const validate = <Value>(config: InteractionFieldConfig<Value> | undefined, value: Value) =>
    config?.validate?.(value, answer, { signal });
  if (answer.kind === 'custom' || answer.kind === 'steps') return {};
  if (answer.kind !== 'schedule') return { value: await validate(fields?.value, answer.value) };

  const schedule = answer.value;
  const [mode, time, weekday] = await Promise.all([
    validate(fields?.mode, schedule.mode),
    schedule.mode === 'none' ? undefined : validate(fields?.time, schedule.time ?? ''),
    schedule.mode === 'weekly' ? validate(fields?.weekday, schedule.weekday) : undefined,
  ]);
  return { mode, time, weekday };
}
