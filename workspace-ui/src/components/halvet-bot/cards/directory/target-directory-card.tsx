/*
 * Asks for one directory and submits its URI as a `target` answer. The card owns the chosen `uri`,
 * the host supplies the tree and the permission through `directoryPicker`, and `useAnswerForm`
 * runs the submission and keeps its errors. The built-in trigger and a custom field renderer both
 * change the value through `choose`, so the host always hears of it.
 */
import { DirectoryCheckError } from '@ui-base/resource-uri/child-directory';
import { directoryCheckState } from '@workspace-ui/components/context-picker/compile/directory-permission';
import { type FormEvent, useId, useState } from 'react';
import { CardErrorNotice, cardErrorText } from '../form/card-error-notice';
import { focusFieldForCode } from '../form/field-focus';
import { InteractionField } from '../form/interaction-field';
import { InteractionFooter } from '../form/interaction-footer';
import { InteractionHeader } from '../form/interaction-header';
import { useAnswerForm } from '../form/use-answer-form';
import type { CardProps } from '../interaction-props';
import type { TargetRequest } from '../interaction-request';
import { DirectoryPermissionStatus } from './directory-permission-status';
import { DirectoryTrigger } from './directory-trigger';

/** The card that asks for a directory to write to. */
export function TargetDirectoryCard(props: CardProps<TargetRequest>) {
  const { request, labels, error, fields, onCancel, onPrevious } = props;
  const { directoryPicker: picker, initialUri = '' } = request;
  const id = useId();
  const form = useAnswerForm(props);
  const { isDisabled, failure } = form;
  // `initialUri` is read at mount only, but `cancel` uses the current one.
  const [uri, setUri] = useState(initialUri);
  const isBlank = uri.trim() === '';

  // Tells the host first, so that it can check the permission of the new directory. Old errors are
  // dropped because they concerned the previous choice.
  const choose = (chosen: string) => {
    picker.onSelectionChange?.(chosen);
    setUri(chosen);
    form.clearErrors();
  };
  // Goes through `choose` so that the host's selection is reset along with the local one before
  // the caller is told.
  const cancel = () => {
    choose(initialUri);
    onCancel?.();
  };
  // A blank URI never reaches `form.submit`. It raises a toast, sets a failure and moves the focus
  // to the field, where the `required` selectors find the trigger by its `aria-haspopup`.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    if (isDisabled) return;
    if (!isBlank) return form.submit({ kind: 'target', value: uri });
    form.showToast('error', { id: 'target-directory-required', content: labels.directoryUnavailable });
    // Wrapping the problem in `DirectoryCheckError` makes it appear at the field and keeps the
    // card's notice away.
    form.setFailure({ cause: new DirectoryCheckError('directoryUnavailable') });
    focusFieldForCode(form.formRef.current, 'required');
  };

  // A validator's error takes the field's error slot before the caller's error or the submission
  // failure. The notice is left out for a `DirectoryCheckError`, whose text the field already
  // shows. Other failures appear in both places.
  return (
    <form
      ref={form.formRef}
      noValidate
      className="kx-halvet-bot__interaction-card"
      aria-labelledby={`${id}-title`}
      onSubmit={submit}
    >
      {form.toasts}
      <InteractionHeader
        id={`${id}-title`}
        title={request.question ?? labels.directoryTarget}
        labels={labels}
        disabled={isDisabled}
        onCancel={onCancel && cancel}
        onStop={form.stop}
      />
      <div className="kx-halvet-bot__interaction-fields">
        <InteractionField
          id={`${id}-directory`}
          config={fields?.value}
          label={labels.directoryTarget}
          description={
            <DirectoryPermissionStatus
              permission={directoryCheckState(uri, picker.permission)}
              labels={labels}
            />
          }
          error={form.fieldErrors.value || cardErrorText({ error, failure, labels })}
          value={uri}
          disabled={isDisabled}
          onChange={choose}
        >
          {(control) => (
            <DirectoryTrigger
              picker={picker}
              value={uri}
              labels={labels}
              control={control}
              disabled={isDisabled}
              onConfirm={choose}
            />
          )}
        </InteractionField>
      </div>
      {!(failure?.cause instanceof DirectoryCheckError) && (
        <CardErrorNotice error={error} failure={failure} labels={labels} />
      )}
      <InteractionFooter
        labels={labels}
        disabled={isDisabled}
        submitting={form.isSubmitting}
        submitDisabled={isBlank}
        onPrevious={onPrevious}
      />
    </form>
  );
}
