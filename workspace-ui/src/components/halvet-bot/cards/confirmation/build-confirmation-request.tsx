/*
 * Turns a list of rows and two callbacks into the props of a `custom` interaction whose content is
 * a `ConfirmationCard`. The caller's `onConfirm` becomes `onSubmit`, so confirming takes the
 * ordinary submission path, while `onEdit` goes straight to the card.
 */
import { type LocaleCopyOverrides, mergeLocaleCopy } from '@workspace-ui/i18n/locale-copy';
import type { ReactNode } from 'react';
import type { InteractionProps } from '../interaction-props';
import { type BotConfirmationTexts, botConfirmationTexts } from './bot-confirmation-texts';
import { ConfirmationCard, type ConfirmationRow } from './confirmation-card';

export interface ConfirmationInput extends Omit<InteractionProps, 'request' | 'labels' | 'onSubmit'> {
  title?: ReactNode;
  rows: readonly ConfirmationRow[];
  labels?: LocaleCopyOverrides<BotConfirmationTexts>;
  onEdit?(): void;
  onConfirm?: InteractionProps['onSubmit'];
}

/** Builds an interaction that lists a set of answers, to be confirmed as a whole or edited. */
export function buildConfirmationRequest(input: ConfirmationInput): InteractionProps {
  const { title, rows, labels: overrides, onEdit, onConfirm, ...interaction } = input;
  // The card gets the full merged set, whereas the interaction's own `labels` below take just the
  // title and the failure text.
  const labels = mergeLocaleCopy(botConfirmationTexts(), overrides);
  return {
    ...interaction,
    labels: { title: labels.title, submitFailed: labels.submitFailed },
    onSubmit: onConfirm,
    request: {
      kind: 'custom',
      // The context's `submit` and `cancel` exist even without handlers, so these two flags tell
      // the card whether anything would answer them.
      render: (context) => (
        <ConfirmationCard
          context={context}
          title={title}
          rows={rows}
          labels={labels}
          canConfirm={onConfirm !== undefined}
          canCancel={interaction.onCancel !== undefined}
          onEdit={onEdit}
        />
      ),
    },
  };
}
