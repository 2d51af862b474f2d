/*
 * Joins the caller's `render` to the shared submission state. Each render builds a context with
 * the current flags and actions, hands it to the content, and shows errors below.
 */
import { useSubmission } from '@ui-base/state/use-submission';
import { useSurfaceActive } from '@ui-base/surface/surface-active';
import { CardErrorNotice } from './form/card-error-notice';
import type { CardProps } from './interaction-props';
import type { CustomInteractionContext, CustomRequest } from './interaction-request';

/** Renders the caller's own content, and runs its submission. */
export function CustomInteractionCard(props: CardProps<CustomRequest>) {
  const { request, labels, error, onSubmit, onCancel, onPrevious } = props;
  const isActive = useSurfaceActive();
  const { busy, failure, setFailure, run, stop } = useSubmission();
  const submitting = Boolean(props.submitting) || busy;
  // An inactive surface counts as disabled, so `submit` and `cancel` do nothing there, even if
  // content calls them without checking.
  const disabled = Boolean(props.disabled) || submitting || !isActive;

  const context: CustomInteractionContext = {
    disabled,
    submitting,
    previous: onPrevious,
    clearError: () => setFailure(undefined),
    async submit(value) {
      if (!disabled) await run((signal) => onSubmit?.({ kind: 'custom', value }, { signal }));
    },
    stop: busy ? stop : undefined,
    cancel() {
      if (!disabled) onCancel?.();
    },
  };
  // The content is unmounted while the surface is inactive and loses its local state. The error
  // notice stays.
  return (
    <>
      {isActive && request.render(context)}
      <CardErrorNotice error={error} failure={failure} labels={labels} />
    </>
  );
}
