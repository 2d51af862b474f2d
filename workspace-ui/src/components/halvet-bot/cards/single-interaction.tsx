/*
 * Picks the card that fits one request and hands it the merged labels, the state props and the
 * callbacks. `onSubmit` and `onCancel` are wrapped to emit an analytics event before the caller's
 * own function runs. `StepsInteraction` renders its steps through this component, so each
 * submitted step emits its own event.
 */
import './interaction.css';
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { classNames } from '@ui-base/text/class-names';
import { useEmitEvent } from '@workspace-ui/analytics/analytics-context';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { CustomInteractionCard } from './custom-interaction-card';
import { TargetDirectoryCard } from './directory/target-directory-card';
import { InteractionCard } from './interaction-card';
import type { CardProps, InteractionProps } from './interaction-props';
import type { SingleRequest } from './interaction-request';

/** Renders the card for one question with its progress, and emits the analytics events. */
export function SingleInteraction(props: InteractionProps & { request: SingleRequest }) {
  const { request, requestKey, index = 0, total = 1, submitting, onSubmit, onCancel } = props;
  useTranslationRevision();
  const emit = useEmitEvent();
  const labels = mergeLocaleCopy(interactionTexts(), props.labels);

  // Handed to the card only if the caller gave an `onCancel`, because the header shows its close
  // button whenever it receives one.
  const cancel = () => {
    emit('halvet_bot_interaction_cancel');
    onCancel?.();
  };
  const card: Omit<CardProps<SingleRequest>, 'request'> = {
    labels,
    submitting,
    disabled: props.disabled,
    error: props.error,
    fields: props.fields,
    onPrevious: props.onPrevious,
    onCancel: onCancel && cancel,
    onChange: props.onChange,
    // Returns the caller's result, so the card can await a promise and show its rejection.
    onSubmit(answer, options) {
      emit('halvet_bot_interaction_submit');
      return onSubmit?.(answer, options);
    },
  };
  const progress = total > 1 && (
    <span className="kx-halvet-bot__interaction-progress" aria-current="step">
      {labels.progress(index, total)}
    </span>
  );
  // An `InteractionCard` puts the progress into its heading. For the other two kinds it is
  // rendered ahead of the card.
  const isQuestion = request.kind !== 'custom' && request.kind !== 'target';

  // A new key mounts a fresh card with a fresh answer. Without a `requestKey` the index takes its
  // place: going from `text:0` to `text:1` starts anew, but another text request at index 0 keeps
  // the state.
  return (
    <section
      key={`${request.kind}:${requestKey ?? index}`}
      className={classNames('kx-halvet-bot__interaction', props.className)}
      aria-label={labels.title}
      aria-busy={submitting || undefined}
    >
      {isQuestion ? <InteractionCard {...card} request={request} progress={progress} /> : progress}
      {request.kind === 'custom' && <CustomInteractionCard {...card} request={request} />}
      {request.kind === 'target' && <TargetDirectoryCard {...card} request={request} />}
    </section>
  );
}
