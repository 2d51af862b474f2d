/*
 * Leads the user through a list of requests and submits the collected answers as one. `submitStep`
 * stores an answer and opens the next step, and only the last step reaches the caller's
 * `onSubmit`. `goBack` and `cancel` change the same state object, whose `generation` is the React
 * key of the whole list.
 */
import { useTranslationRevision } from '@ui-base/language/locale-context';
import { SurfaceActiveScope, useSurfaceActive } from '@ui-base/surface/surface-active';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import { RequestNotices } from '@workspace-ui/notices/request-notices';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { InteractionProps } from './interaction-props';
import type { InteractionAnswer, StepsRequest } from './interaction-request';
import { SingleInteraction } from './single-interaction';

/**
 * `active` is an index but `opened` is a count, so at the start step 0 is shown and one step is
 * mounted.
 */
const START = { active: 0, opened: 1, answers: [] as InteractionAnswer[], generation: 0 };

/** Asks several questions in turn and submits their answers together. Opened steps stay mounted, to keep their input. */
export function StepsInteraction(props: InteractionProps & { request: StepsRequest }) {
  const { request, fields, error, onSubmit, onCancel } = props;
  useTranslationRevision();
  const labels = mergeLocaleCopy(interactionTexts(), props.labels);
  const root = useRef<HTMLDivElement>(null);
  const isSurfaceActive = useSurfaceActive();
  const [state, setState] = useState(START);
  const [isFinishing, setFinishing] = useState(false);
  const { active, opened, generation } = state;
  const submitting = props.submitting || isFinishing;
  const isBlocked = props.disabled || submitting;
  const last = request.steps.length - 1;

  // As an effect event it reads the current `isSurfaceActive` without depending on it, so a
  // surface that becomes active doesn't move the focus by itself.
  const focusHeading = useEffectEvent(() => {
    if (isSurfaceActive) root.current?.querySelector<HTMLElement>('[data-active-step] h3')?.focus();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the focus moves whenever another card is shown
  useEffect(() => focusHeading(), [active, generation]);

  const submitStep = async (index: number, answer: InteractionAnswer, options: { signal: AbortSignal }) => {
    if (isBlocked || answer.kind === 'steps') return;
    // Drops the stored answers of this step and those after it. With `[a, b]` stored, submitting
    // step 0 again as `c` leaves `[c]`, and step 1 has to be submitted again from its kept input.
    const answers = [...state.answers.slice(0, index), answer];
    if (index < last) {
      // Submitting step 0 gives `active` 1 and `opened` 2. The maximum matters after going back:
      // with three steps opened, the count stays 3 and the later cards keep their input.
      return setState({ answers, generation, active: index + 1, opened: Math.max(opened, index + 2) });
    }
    // Blocks every step until the caller's promise settles.
    setFinishing(true);
    try {
      // A rejection isn't caught here. It passes on to the card of the last step, which shows it.
      await onSubmit?.({ kind: 'steps', value: answers }, options);
    } finally {
      setFinishing(false);
    }
  };
  const goBack = () => {
    // Needs no lower bound, since the first step gets no `onPrevious`.
    if (!isBlocked) setState({ ...state, active: active - 1 });
  };
  const cancel = () => {
    if (isBlocked) return;
    // The higher generation remounts all steps, which discards their input. It also triggers the
    // focus effect when `active` was already 0.
    setState({ ...START, generation: generation + 1 });
    onCancel?.();
  };

  return (
    <div ref={root} key={generation} className="kx-halvet-bot__interaction-steps">
      {request.steps.slice(0, opened).map((step, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a step is identified by its position
        <div key={index} hidden={index !== active} data-active-step={index === active || undefined}>
          <SurfaceActiveScope active={index === active}>
            <RequestNotices>
              <SingleInteraction
                request={step}
                index={index}
                total={request.steps.length}
                labels={{ ...labels, submit: index === last ? labels.submit : labels.next }}
                className={props.className}
                fields={fields}
                error={error}
                disabled={isBlocked || index !== active}
                submitting={submitting}
                onSubmit={(answer, options) => submitStep(index, answer, options)}
                onPrevious={index > 0 ? goBack : undefined}
                onCancel={onCancel && cancel}
              />
            </RequestNotices>
          </SurfaceActiveScope>
        </div>
      ))}
    </div>
  );
}
