import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { useLayoutEffect, useMemo, useState } from 'react';
import type { CardAnswers, CompileCardGroup, HitlOptions } from '../compile-card';
import { latestCardRequest } from '../protocol/compile-requests';
import { buildRequestUserInputResponse } from '../protocol/compile-response';
import type { WizardConversation } from '../wizard-conversation';
import { textsOf } from './earlier-answers';

/** Stands for one load of one session. What was answered under another owner doesn't count. */
export interface WizardOwner {
  active: boolean;
  /** True while a response is being sent. */
  locked: boolean;
}

export interface WizardState {
  owner: WizardOwner;
  group: CompileCardGroup;
  /** The user message that led to the request. */
  userTurn?: HalvetBotMessage;
  answers: CardAnswers;
  /** The answer taken back with "previous". */
  kept?: { cardId: string; answer: InteractionAnswer };
  /** The user chose to edit instead of confirming. */
  manual?: boolean;
  /** The response was delivered, or the user cancelled. */
  closed?: boolean;
  /** The response that is being sent. */
  pendingInput?: string;
  /** A response was sent and not delivered. */
  failed?: boolean;
}

/** Finds the request that is open for answering, and keeps what the user has answered so far. */
export function useWizardState(conversation: WizardConversation, hitl: HitlOptions | undefined) {
  const { messages, send, sessionId, historyKey } = conversation;
  const owner = useMemo(
    () => ({ active: false, locked: false, send, sessionId, historyKey }),
    [send, sessionId, historyKey],
  );
  useLayoutEffect(() => {
    owner.active = true;
    return () => {
      owner.active = false;
    };
  }, [owner]);

  const [stored, setState] = useState<WizardState>();
  const own = stored?.owner === owner ? stored : undefined;
  const open = useMemo(() => latestCardRequest(messages, hitl), [messages, hitl]);
  const lastUser = messages.findLast(({ role }) => role === 'user');
  const [lastText] = textsOf(lastUser);

  // The response is a user message, which ends the request. The card must stay until it has been delivered.
  const isPending =
    own !== undefined &&
    !own.closed &&
    lastText !== undefined &&
    (own.failed === true || own.pendingInput === lastText);
  const group = open ?? (isPending ? own.group : undefined);
  const fresh = group && { owner, group, userTurn: lastUser, answers: {} };
  const state: WizardState | undefined = own && own.group.id === group?.id ? own : fresh;

  /** Resolves once the response is delivered. Rejects if it isn't, so that the card can be submitted again. */
  async function submitAnswers(current: WizardState, answers: CardAnswers): Promise<void> {
    const text = buildRequestUserInputResponse(
      current.group,
      current.group.cards.map(({ id }) => answers[id]),
    );
    owner.locked = true;
    setState({ ...current, pendingInput: text });
    const isDelivered = await deliver(send, text).finally(() => {
      owner.locked = false;
    });
    if (!owner.active) return;
    if (isDelivered) return setState({ ...current, answers, closed: true });
    setState({ ...current, failed: true });
    // For an error without a message, the card shows its general text.
    throw new Error();
  }

  return { owner, state, isPending: isPending && !open, setState, submitAnswers };
}

function deliver(send: WizardConversation['send'], text: string): Promise<boolean> {
  return new Promise((resolve, reject) => send(text, () => resolve(true)).then(resolve, reject));
}
