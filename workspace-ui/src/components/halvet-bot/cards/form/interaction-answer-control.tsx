/*
 * Chooses the control for a question and turns whatever it reports into an answer of the request's
 * kind. Schedules go to a control with several fields, while the other kinds share a single field
 * around a choice group or a text input. The answer is owned by the parent and changes only
 * through `onChange`.
 */
import type { InteractionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import type { FieldControlProps } from '@workspace-ui/components/fields/form-field';
import { TextArea } from '@workspace-ui/components/fields/text-area';
import { TextInput } from '@workspace-ui/components/fields/text-input';
import type { ChangeEvent } from 'react';
import { ChoiceGroup } from '../choice/choice-group';
import type { QuestionAnswer, QuestionRequest } from '../interaction-request';
import { hiddenLabel } from './hidden-label';
import { InteractionField } from './interaction-field';
import type { FieldErrors, InteractionFields } from './interaction-fields';
import { ScheduleAnswerControl } from './schedule-answer-control';

interface InteractionAnswerControlProps {
  id: string;
  request: QuestionRequest;
  answer: QuestionAnswer | undefined;
  labels: InteractionTexts;
  disabled: boolean;
  fields?: InteractionFields;
  errors: FieldErrors;
  onChange(answer: QuestionAnswer): void;
}

export function InteractionAnswerControl(props: InteractionAnswerControlProps) {
  const { id, request, answer, labels, disabled, fields, errors, onChange } = props;
  if (request.kind === 'schedule') {
    // Until there is a schedule answer, the request's initial value is shown.
    return (
      <ScheduleAnswerControl
        value={answer?.kind === 'schedule' ? answer.value : request.initialValue}
        timezone={request.timezone}
        labels={labels}
        disabled={disabled}
        fields={fields}
        errors={errors}
        onChange={(value) => onChange({ kind: 'schedule', value })}
      />
    );
  }

  // An answer of another kind is ignored, so a value left from a previous question can't appear in
  // this one.
  const value = answer?.kind === request.kind ? answer.value : undefined;
  const change = (next: string) => onChange({ kind: request.kind, value: next });
  // Passed to `InteractionField` as its child function, so it runs only if the caller's
  // configuration has no renderer of its own.
  const renderControl = (control: FieldControlProps) => {
    // Covers both `choice` and `repair`, which are drawn by the same group.
    if (request.kind !== 'text') {
      return (
        <ChoiceGroup
          request={request}
          controlProps={control}
          value={value}
          labels={labels}
          disabled={disabled}
          onChange={change}
        />
      );
    }
    // Text is required unless `required` is exactly false, the same rule that `acceptsText`
    // applies. The empty string keeps the input controlled when there is no answer.
    const input = {
      ...control,
      name: 'answer',
      required: request.required !== false,
      disabled,
      value: value ?? '',
      onChange: (event: ChangeEvent<HTMLInputElement | HTMLTextAreaElement>) => change(event.target.value),
    };
    // A text area is the default. Only an explicit `multiline: false` gives a single line.
    return request.multiline === false ? <TextInput {...input} /> : <TextArea {...input} rows={3} />;
  };
  // Only text questions get a label and description from the request. The other kinds have none
  // here unless the field configuration supplies them.
  const text = request.kind === 'text' ? request : undefined;
  return (
    <InteractionField
      id={`${id}-answer`}
      config={fields?.value}
      label={text && hiddenLabel(text.question ?? labels.answer)}
      description={text?.description}
      value={value ?? ''}
      error={errors.value}
      disabled={disabled}
      onChange={change}
    >
      {renderControl}
    </InteractionField>
  );
}
