import type { UiLocale } from '@ui-base/language/ui-language';
import type { CheckServer } from '@workspace-ui/compile/directory-checks';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { buildConfirmationRequest } from '@workspace-ui/components/halvet-bot/cards/confirmation/build-confirmation-request';
import type { InteractionProps } from '@workspace-ui/components/halvet-bot/cards/interaction-props';
import { verifyCompileAnswers } from '../checks/answer-checks';
import type { CardAnswers, CompileCard } from '../compile-card';
import type { FieldScope } from '../fields/field-scope';
import { compileOutputType, orderCompileCards } from './card-order';
import { compileCardView } from './compile-card-view';
import type { CompileConfirmation } from './compile-confirmation';
import type { EarlierAnswers } from './earlier-answers';
import type { useConfirmationGate } from './use-confirmation-gate';
import type { WizardState } from './use-wizard-state';

/** The wizard as it is shown in one render. */
export interface Wizard {
  state: WizardState;
  earlier: EarlierAnswers;
  scope: FieldScope;
  userId?: string;
  locale?: UiLocale;
  requestKey: string;
  gate: ReturnType<typeof useConfirmationGate>;
  update(changes: Partial<WizardState>): void;
  submit(answers: CardAnswers): Promise<void>;
}

/** All suggestions on one card. They are verified at the server before they are sent. */
export function confirmationInteraction(
  wizard: Wizard,
  confirmation: CompileConfirmation,
  server: CheckServer,
): InteractionProps {
  const { state, earlier, gate } = wizard;
  const labels = compileCardLabels();
  const isWiki = compileOutputType(state.group, confirmation.answers, earlier) === 'wiki';
  const verify = async () => {
    const code = await verifyCompileAnswers(confirmation, server, wizard.userId);
    if (code) throw new Error(labels[code]);
  };
  return buildConfirmationRequest({
    requestKey: JSON.stringify([wizard.requestKey, confirmation.answers, wizard.userId]),
    locale: wizard.locale,
    title: isWiki ? labels.confirmationTitleWiki : labels.confirmationTitle,
    rows: confirmation.rows,
    onConfirm: () => gate.confirm(verify, () => wizard.submit(confirmation.answers)),
    onEdit() {
      if (gate.canConfirm()) wizard.update({ manual: true });
    },
    onCancel: () => cancel(wizard),
  });
}

/** One card of the group. Answering the last one sends the response. */
export function cardInteraction(wizard: Wizard, card: CompileCard): InteractionProps {
  const { state, earlier, scope, userId, gate, update } = wizard;
  const { group, answers, userTurn, manual = false } = state;
  const answered = orderCompileCards(group).filter(({ id }) => answers[id]);
  const previous = answered.at(-1);
  const isLast = answered.length === group.cards.length - 1;
  const outputType = compileOutputType(group, answers, earlier);
  const kept = state.kept?.cardId === card.id ? state.kept.answer : undefined;

  const goBack = (cardId: string) => {
    const { [cardId]: answer, ...others } = answers;
    if (answer && gate.canAct()) update({ answers: others, kept: { cardId, answer } });
  };
  const labels = {
    progress: (index: number, total: number) => `${index + 1}/${total}`,
    submit: isLast ? undefined : interactionTexts().next,
  };
  return {
    ...compileCardView(card, { group, answers, earlier, outputType, userId, scope, userTurn, manual, kept }),
    requestKey: wizard.requestKey,
    locale: wizard.locale,
    index: answered.length,
    total: group.cards.length,
    labels: card.options?.createRequest ? undefined : labels,
    onPrevious: previous && (() => goBack(previous.id)),
    onCancel: () => cancel(wizard),
    async onSubmit(answer) {
      if (!gate.canAct() || answer.kind !== card.request.kind) return;
      const all = { ...answers, [card.id]: answer };
      if (isLast) await wizard.submit(all);
      else update({ answers: all, kept: undefined });
    },
  };
}

function cancel({ gate, update }: Wizard): void {
  if (gate.canAct()) update({ closed: true });
}
