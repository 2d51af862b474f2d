import { useSubmission } from '@ui-base/state/use-submission';
import { useMessageNotices } from '@workspace-ui/notices/use-message-notices';
import { useEffect, useRef, useState } from 'react';
import type { InteractionProps } from '../interaction-props';
import type { InteractionAnswer } from '../interaction-request';
import { focusFirstInvalidField } from './field-focus';
import { type FieldErrors, runFieldValidators } from './interaction-fields';

type AnswerFormOptions = Pick<InteractionProps, 'disabled' | 'submitting' | 'fields' | 'onSubmit'>;

/** The submission of a card with fields: runs their validators, keeps the errors, and passes a valid answer on. */
export function useAnswerForm({ disabled = false, submitting = false, fields, onSubmit }: AnswerFormOptions) {
  const formRef = useRef<HTMLFormElement>(null);
  const wasRefused = useRef(false);
  const { busy, failure, setFailure, run, stop } = useSubmission();
  const [fieldErrors, setFieldErrors] = useState<FieldErrors>({});
  const [showToast, toasts, closeToasts] = useMessageNotices();

  // The controls are disabled during a submission, so they can take the focus only after it.
  useEffect(() => {
    if (busy || !wasRefused.current) return;
    wasRefused.current = false;
    focusFirstInvalidField(formRef.current);
  });

  function submit(answer: InteractionAnswer): void {
    closeToasts();
    void run(async (signal) => {
      const errors = await runFieldValidators(fields, answer, signal);
      if (signal.aborted) return;
      setFieldErrors(errors);
      wasRefused.current = Object.values(errors).some(Boolean);
      if (!wasRefused.current) await onSubmit?.(answer, { signal });
    });
  }

  function clearErrors(remaining: FieldErrors = {}): void {
    closeToasts();
    setFailure(undefined);
    setFieldErrors(remaining);
  }

  return {
    formRef,
    isSubmitting: submitting || busy,
    isDisabled: disabled || submitting || busy,
    /** Stops the running submission. */
    stop: busy ? stop : undefined,
    fieldErrors,
    failure,
    toasts,
    showToast,
    setFailure,
    setFieldErrors,
    clearErrors,
    submit,
  };
}
