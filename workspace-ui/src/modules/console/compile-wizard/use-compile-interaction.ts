/*
 * Works out, on each render, which single interaction the compile wizard offers next to the
 * conversation's messages. The wizard state comes from `useWizardState`, and the card, the
 * confirmation and the gate are derived from it, so nothing is stored here. An already taken task
 * wins over a confirmation, and a confirmation wins over a single card. With no state or no
 * unanswered card, only the messages are returned.
 */
import type { UiLocale } from '@ui-base/language/ui-language';
import { textOrNothing } from '@ui-base/records/plain-object';
import type { RequestOptions } from '@workspace-ui/client/kx-client';
import { mayHaveTakenEffect } from '@workspace-ui/client/kx-client-error';
import type { InteractionProps } from '@workspace-ui/components/halvet-bot/cards/interaction-props';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { useRequestIdentity } from '@workspace-ui/context/provider-context';
import type { HitlOptions } from './compile-card';
import { orderCompileCards } from './flow/card-order';
import { buildCompileConfirmation } from './flow/compile-confirmation';
import { earlierCompileAnswers, textsOf } from './flow/earlier-answers';
import { useCompileClient } from './flow/use-compile-client';
import { useConfirmationGate } from './flow/use-confirmation-gate';
import { useSummarizedMessages } from './flow/use-summarized-messages';
import { useWizardState, type WizardState } from './flow/use-wizard-state';
import {
  cardInteraction,
  confirmationInteraction,
  takenTaskInteraction,
  type Wizard,
} from './flow/wizard-interactions';
import type { WizardConversation } from './wizard-conversation';

export interface CompileInteractionOptions {
  enabled: boolean;
  locale?: UiLocale;
  /** False switches the wizard off. */
  hitl?: HitlOptions | false;
  requestOptions?: RequestOptions;
  scopeKey?: string;
  /** The host has configured its own bot service. */
  customChat?: boolean;
  onOpenUri?(uri: string): void;
}

export interface CompileInteraction {
  interaction?: InteractionProps;
  /** The conversation's messages, with summaries on the responses to cards. */
  messages: readonly HalvetBotMessage[];
}

/** Runs the compile wizard: asks the bot's open cards, checks the answers and sends them as the next user message. */
export function useCompileInteraction(
  conversation: WizardConversation,
  options: CompileInteractionOptions,
): CompileInteraction {
  const { enabled, locale, requestOptions, scopeKey, customChat = false, onOpenUri } = options;
  // Both `false` and undefined become undefined for the helpers. The visibility check below
  // therefore reads `options.hitl` itself to tell a switched-off wizard from one without options.
  const hitl = options.hitl || undefined;
  const client = useCompileClient(customChat, requestOptions);
  const userId = textOrNothing(useRequestIdentity(requestOptions).userId);
  const server = client && { client, options: requestOptions ?? {} };
  const { owner, state, enter, update, submitAnswers } = useWizardState(conversation, hitl, server, userId);
  const isSent = conversation.status === 'streaming' || state?.received === true;
  const messages = useSummarizedMessages(conversation.messages, isSent, hitl);

  // Received or cancelled answers close the wizard. Unsent answers also wait for a complete reply,
  // while sent ones stay visible even when the status is 'streaming'.
  const isOpen = state && !state.received && !state.cancelled;
  const isShown =
    enabled && options.hitl !== false && isOpen && (state.sent === true || hasReplied(conversation));
  // The first card in display order without an answer. With cards a, b and c and an answer for a,
  // this is b; once all have answers it is undefined and no interaction is returned.
  const card = isShown ? orderCompileCards(state.group).find(({ id }) => !state.answers[id]) : undefined;
  // Offered only before the first answer and while `manual` is unset. A single entry in `answers`
  // makes it undefined, and the cards are asked one by one.
  const confirmation =
    isShown && client && isUntouched(state)
      ? buildCompileConfirmation(state.group, textsOf(state.userTurn)[0], userId)
      : undefined;

  const taken = state?.taken;
  // JSON keeps the parts apart and writes undefined ones as null, so the key is a string even when
  // there is no turn, card or taken task.
  const gateKey = JSON.stringify([scopeKey, state?.userTurn?.id, card?.id, taken?.answers]);
  const gate = useConfirmationGate(owner, gateKey, client, JSON.stringify([confirmation?.answers, userId]));
  // Must stay below the last hook call, because React needs the same hooks in the same order on
  // every render.
  if (!state || !card) return { messages };

  // The three callbacks pass on the `state` of this render, so the interactions never have to name
  // the state they act on.
  const wizard: Wizard = {
    state,
    earlier: earlierCompileAnswers(messages, state.group.id),
    scope: { client, requestOptions, scopeKey, onOpenUri, renderSourceTag: hitl?.renderSourceTag },
    userId,
    locale,
    requestKey: JSON.stringify([scopeKey, conversation.sessionId, card.id]),
    gate,
    isUnanswered: state.sentAfter !== undefined && mayHaveTakenEffect(conversation.error),
    enter: (cardId, answer) => enter(state, cardId, answer),
    update: (changes) => update(state, changes),
    submit: (answers, signal) => submitAnswers(state, answers, signal),
  };
  if (taken) return { interaction: takenTaskInteraction(wizard, taken), messages };
  const interaction =
    confirmation && server
      ? confirmationInteraction(wizard, confirmation, server)
      : cardInteraction(wizard, card);
  return { interaction, messages };
}

/** A loaded history doesn't say whether its last reply was complete. It counts as complete, so open cards come back. */
const hasReplied = ({ status, responseComplete, restoredResponseComplete }: WizardConversation): boolean =>
  status === 'idle' && (responseComplete ?? restoredResponseComplete ?? true);

const isUntouched = ({ manual, answers }: WizardState): boolean =>
  !manual && Object.keys(answers).length === 0;
