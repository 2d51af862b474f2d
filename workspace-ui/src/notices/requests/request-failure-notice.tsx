/*
 * Turns each failure in a store into an error notice and removes it again when the user dismisses
 * it or its request is aborted. Both ways end in `errors.dismiss`, and the changed store then
 * re-renders the list.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { useObservable } from '@ui-base/state/use-observable';
import type { FailureStore, RequestFailure } from '@workspace-ui/client/scoped/failure-store';
import { useEffect } from 'react';
import { errorMessageText } from './error-ids';
import { ErrorNotification } from './error-notification';
import { feedbackLabels } from './feedback-labels';

/** The notices of all failures in a store. */
export function RequestFailureList({ errors }: { errors: FailureStore }) {
  return useObservable(errors).map((failure) => (
    <RequestFailureNotice key={failure.id} failure={failure} errors={errors} />
  ));
}

interface RequestFailureNoticeProps {
  failure: RequestFailure;
  errors: FailureStore;
}

/**
 * `fromRequest` skips the check for reported errors, which would otherwise silence the very notice
 * that reports this one.
 */
function RequestFailureNotice({ failure, errors }: RequestFailureNoticeProps) {
  useTranslationRevision();
  const { id, error, signal } = failure;
  useEffect(() => {
    const takeBack = () => errors.dismiss(id);
    // A signal that was aborted before this effect ran won't fire the event again.
    if (signal?.aborted) takeBack();
    signal?.addEventListener('abort', takeBack);
    return () => signal?.removeEventListener('abort', takeBack);
  }, [errors, id, signal]);

  return (
    <ErrorNotification
      fromRequest
      title={feedbackLabels().requestFailed}
      identity={failure}
      error={error}
      onDismiss={() => errors.dismiss(id)}
    >
      {errorMessageText(error)}
    </ErrorNotification>
  );
}
