import type { UiLocale } from '@ui-base/language/ui-language';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { withSignal } from '@workspace-ui/client/request-options';
import type { CheckServer } from '@workspace-ui/compile/directory-checks';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import { interactionTexts } from '@workspace-ui/components/context-picker/compile/interaction-texts';
import { buildConfirmationRequest } from '@workspace-ui/components/halvet-bot/cards/confirmation/build-confirmation-request';
import type { InteractionProps } from '@workspace-ui/components/halvet-bot/cards/interaction-props';
import type {
  InteractionAnswer,
  InteractionOption,
} from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import { verifyCompileAnswers } from '../checks/answer-checks';
import { answeredText, type BuiltInCardType, type CardAnswers, type CompileCard } from '../compile-card';
import type { FieldScope } from '../fields/field-scope';
import { compileOutputType, orderCompileCards } from './card-order';
import { compileCardView } from './compile-card-view';
import type { CompileConfirmation } from './compile-confirmation';
import type { EarlierAnswers } from './earlier-answers';
import type { TakenTask } from './find-taken-task';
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
  /** The last submission was sent, but the bot's reply was lost. */
  isUnanswered: boolean;
  /** Notes what the user enters on a card before it is answered. */
  enter(cardId: string, answer: InteractionAnswer): void;
  update(changes: Partial<WizardState>): void;
  /** `signal` stops the running reply. */
  submit(answers: CardAnswers, signal: AbortSignal): Promise<void>;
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
  const verify = async (signal: AbortSignal) => {
    const stoppable = { ...server, options: withSignal(server.options, signal) };
    const code = await verifyCompileAnswers(confirmation, stoppable, wizard.userId);
    if (code) throw new Error(labels[code]);
  };
  return buildConfirmationRequest({
    requestKey: JSON.stringify([wizard.requestKey, confirmation.answers, wizard.userId]),
    locale: wizard.locale,
    title: isWiki ? labels.confirmationTitleWiki : labels.confirmationTitle,
    rows: confirmation.rows,
    labels: { submitFailed: wizard.isUnanswered ? labels.unanswered : undefined },
    onConfirm: (_, { signal }) =>
      gate.confirm(
        () => verify(signal),
        () => wizard.submit(confirmation.answers, signal),
      ),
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
  const kept = state.kept[card.id];

  const goBack = (cardId: string) => {
    const { [cardId]: _, ...others } = answers;
    if (gate.canAct()) update({ answers: others });
  };
  const labels = {
    progress: (index: number, total: number) => `${index + 1}/${total}`,
    submit: isLast ? undefined : interactionTexts().next,
    submitFailed: wizard.isUnanswered ? compileCardLabels().unanswered : undefined,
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
    onChange: (answer) => wizard.enter(card.id, answer),
    async onSubmit(answer, { signal }) {
      if (!gate.canAct() || answer.kind !== card.request.kind) return;
      const all = { ...answers, [card.id]: answer };
      if (isLast) await wizard.submit(all, signal);
      else update({ answers: all });
    },
  };
}

/** Asks whether the answers may replace an existing task. Nothing is preselected, so that a double click can't agree. */
export function takenTaskInteraction(wizard: Wizard, { answers, renamed }: TakenTask): InteractionProps {
  const { state, gate, update } = wizard;
  const labels = compileCardLabels();
  const textOf = (type: BuiltInCardType, given = answers) => answeredText(state.group, given, type) ?? '';
  const name = textOf('compile_name');
  const options: InteractionOption[] = [
    { value: 'update', label: labels.updateTask(name), description: labels.updateTaskHint },
  ];
  if (renamed) {
    const directory = textOf('compile_target', renamed);
    options.push({
      value: 'create',
      label: labels.createTask(textOf('compile_name', renamed)),
      description: directory && labels.saveToDirectory(displayHalvetUri(directory)),
    });
  }
  return {
    request: { kind: 'choice', question: labels.taskExists(name), options },
    requestKey: JSON.stringify([wizard.requestKey, answers]),
    locale: wizard.locale,
    labels: { submitFailed: wizard.isUnanswered ? labels.unanswered : undefined },
    onPrevious() {
      if (gate.canAct()) update({ taken: undefined });
    },
    onCancel: () => cancel(wizard),
    async onSubmit({ value }, { signal }) {
      if (gate.canAct()) await wizard.submit(value === 'create' && renamed ? renamed : answers, signal);
    },
  };
}

function cancel({ gate, update }: Wizard): void {
  if (gate.canAct()) update({ cancelled: true });
}
