/*
 * Shows one question as a form and holds the answer while it is edited. `change` takes each edit,
 * drops outdated errors and reports the answer. `submit` first applies the rules of
 * `validateInteractionAnswer`, and only an answer that passes goes to `useAnswerForm`, which runs
 * the field validators and then `onSubmit`. Meanwhile the controls are disabled, and the close
 * button stops the submission instead of cancelling the card.
 */
import { isComposing } from '@ui-base/controls/is-composing';
import { type FormEvent, type KeyboardEvent, type ReactNode, useId, useRef, useState } from 'react';
import {
  FIELD_OF_CODE,
  initialInteractionAnswer,
  remainingErrors,
  validateInteractionAnswer,
} from './form/answer-rules';
import { CardErrorNotice, cardErrorText } from './form/card-error-notice';
import { focusFieldForCode } from './form/field-focus';
import { InteractionAnswerControl } from './form/interaction-answer-control';
import { InteractionFooter } from './form/interaction-footer';
import { InteractionHeader } from './form/interaction-header';
import { useAnswerForm } from './form/use-answer-form';
import type { CardProps } from './interaction-props';
import type { QuestionAnswer, QuestionRequest } from './interaction-request';

interface InteractionCardProps extends CardProps<QuestionRequest> {
  /** Shown before the question. */
  progress?: ReactNode;
}

/** The card for a choice, a repair, a text or a schedule. */
export function InteractionCard(props: InteractionCardProps) {
  const { request, labels, progress, error, fields, onCancel, onPrevious } = props;
  const id = useId();
  const form = useAnswerForm(props);
  const { isDisabled, fieldErrors, failure } = form;
  // Computed once per mount, so a later change of `request` doesn't reset the answer. `cancel`
  // returns to this value.
  const [initial] = useState(() => initialInteractionAnswer(request));
  const [answer, setAnswer] = useState(initial);
  // Serves as the key of the answer control. Raising it mounts the control afresh, which also
  // clears input that it remembers outside the answer.
  const [resets, setResets] = useState(0);
  const isCompositionOpen = useRef(false);
  // Undefined for a valid answer. Any code also disables the submit button, but the form can still
  // be submitted by other means, so `submit` checks it again.
  const code = validateInteractionAnswer(request, answer);

  const change = (next: QuestionAnswer) => {
    // The answer that is being checked and sent must not change underneath the submission.
    if (isDisabled) return;
    // Compares the previous answer with the next one to decide which errors still apply.
    form.clearErrors(remainingErrors(fieldErrors, answer, next));
    setAnswer(next);
    props.onChange?.(next);
  };
  const cancel = () => {
    form.clearErrors();
    setAnswer(initial);
    setResets(resets + 1);
    onCancel?.();
  };
  const submit = (event: FormEvent) => {
    event.preventDefault();
    // Stops a second submission while one runs, and one that comes while an input method is still
    // composing text.
    if (isDisabled || isCompositionOpen.current) return;
    if (answer && !code) return form.submit(answer);
    // Without an answer there may be no code either, and that counts as `required`.
    const problem = code ?? 'required';
    // The message goes to the field that the code belongs to, and errors of other fields stay.
    form.setFieldErrors({ ...fieldErrors, [FIELD_OF_CODE[problem]]: labels[problem] });
    form.showToast('warning', { id: 'validation', content: labels[problem] });
    focusFieldForCode(form.formRef.current, problem);
  };
  const ignoreComposingEnter = (event: KeyboardEvent) => {
    const isForInputMethod = isCompositionOpen.current || isComposing(event.nativeEvent);
    // Enter confirms the composed text here. Its default action in a text input would submit the
    // form.
    if (event.key === 'Enter' && isForInputMethod) event.preventDefault();
  };

  return (
    <form
      ref={form.formRef}
      noValidate
      className="kx-halvet-bot__interaction-card"
      aria-labelledby={`${id}-title`}
      onSubmit={submit}
      onKeyDown={ignoreComposingEnter}
      onCompositionStart={() => {
        isCompositionOpen.current = true;
      }}
      onCompositionEnd={() => {
        isCompositionOpen.current = false;
      }}
    >
      {form.toasts}
      <InteractionHeader
        id={`${id}-title`}
        title={
          <>
            {progress}
            {request.question ?? labels.title}
          </>
        }
        labels={labels}
        disabled={isDisabled}
        onCancel={onCancel && cancel}
        onStop={form.stop}
      />
      <div className="kx-halvet-bot__interaction-fields">
        <InteractionAnswerControl
          key={resets}
          id={id}
          request={request}
          answer={answer}
          labels={labels}
          disabled={isDisabled}
          fields={fields}
          errors={{ ...fieldErrors, value: fieldErrors.value || cardErrorText({ error, failure, labels }) }}
          onChange={change}
        />
      </div>
      <CardErrorNotice error={error} failure={failure} labels={labels} />
      <InteractionFooter
        labels={labels}
        disabled={isDisabled}
        submitting={form.isSubmitting}
        submitDisabled={code !== undefined}
        onPrevious={onPrevious}
      />
    </form>
  );
}
