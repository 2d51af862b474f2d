/*
 * Draws the summary form: a header, the rows as a description list, and a footer with edit and
 * confirm. The card keeps no submission state. It reads `disabled` and `submitting` from the
 * context and sends submit, cancel and stop back through it.
 */
import './confirmation-card.css';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { type FormEvent, Fragment, type ReactNode, useId } from 'react';
import { InteractionFooter } from '../form/interaction-footer';
import { InteractionHeader } from '../form/interaction-header';
import type { CustomInteractionContext } from '../interaction-request';
import type { BotConfirmationTexts } from './bot-confirmation-texts';
import { ConfirmationValue } from './confirmation-value';

/**
 * Both parts may be any React node. A string, number or bigint `value` gets special treatment in
 * `ConfirmationValue`.
 */
export interface ConfirmationRow {
  label: ReactNode;
  value: ReactNode;
}

interface ConfirmationCardProps {
  context: CustomInteractionContext;
  title?: ReactNode;
  rows: readonly ConfirmationRow[];
  labels: BotConfirmationTexts;
  /**
   * False when no confirm handler was given. The submit button is then disabled, as a submission
   * would reach nobody.
   */
  canConfirm: boolean;
  canCancel: boolean;
  onEdit?(): void;
}

export function ConfirmationCard(props: ConfirmationCardProps) {
  const { context, title, rows, labels, canConfirm, canCancel, onEdit } = props;
  const { disabled, submitting } = context;
  const titleId = useId();

  // Prevents the browser's own form submission, which would reload the page. No value is passed,
  // so the answer is of kind `custom` with an undefined `value`.
  const submit = (event: FormEvent) => {
    event.preventDefault();
    void context.submit();
  };
  // Clears the failure of an earlier submission first, so that its notice doesn't remain beside
  // whatever `onEdit` shows.
  const edit = () => {
    context.clearError();
    onEdit?.();
  };
  // The footer's `previous` slot serves as the edit button. Without `onEdit` it gets no handler at
  // all, rather than one that does nothing.
  return (
    <form
      noValidate
      className="kx-halvet-bot__interaction-card kx-halvet-bot__confirmation"
      aria-labelledby={titleId}
      aria-busy={submitting || undefined}
      onSubmit={submit}
    >
      <InteractionHeader
        id={titleId}
        title={title ?? labels.title}
        labels={interactionTexts()}
        disabled={disabled}
        onCancel={canCancel ? context.cancel : undefined}
        onStop={context.stop}
      />
      <dl className="kx-halvet-bot__interaction-fields kx-halvet-bot__confirmation-values">
        {rows.map(({ label, value }, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: rows have no identity but their position
          <Fragment key={index}>
            <dt>{label}</dt>
            <dd>
              <ConfirmationValue value={value} />
            </dd>
          </Fragment>
        ))}
      </dl>
      <InteractionFooter
        labels={{ previous: labels.edit, submit: labels.confirm }}
        disabled={disabled}
        submitting={submitting}
        submitDisabled={!canConfirm}
        onPrevious={onEdit && edit}
      />
    </form>
  );
}
