import { withSignal } from '@workspace-ui/client/request-options';
import type { CheckServer } from '@workspace-ui/compile/directory-checks';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { useLayoutEffect, useMemo, useState } from 'react';
import type { CardAnswers, CompileCardGroup, HitlOptions } from '../compile-card';
import { latestCardRequest, type OpenRequest } from '../protocol/compile-requests';
import { buildRequestUserInputResponse, readCardAnswers } from '../protocol/compile-response';
import type { WizardConversation } from '../wizard-conversation';
import { orderCompileCards } from './card-order';
import { textsOf } from './earlier-answers';
import { findStartedCompile, newestCompileId } from './find-started-compile';
import { findTakenTask } from './find-taken-task';
import { type AnswerDraft, useAnswerDraft } from './use-answer-draft';

/** Stands for one load of one session. What was answered under another owner doesn't count. */
export interface WizardOwner {
  active: boolean;
  /** True while a response is being sent. */
  locked: boolean;
  /** Input since the last change of state. Typing shouldn't render the whole conversation. */
  entered: CardAnswers;
}

export interface WizardState extends AnswerDraft {
  owner: WizardOwner;
  group: CompileCardGroup;
  /** The user message that led to the request. */
  userTurn?: HalvetBotMessage;
  cancelled?: boolean;
  /** A response was sent. The card stays until the bot has received it. */
  sent?: boolean;
}

/**
 * Finds the request that is open for answering, and keeps what the user has answered so far. Without a server,
 * answers that got no reply are sent again unchecked.
 */
export function useWizardState(
  conversation: WizardConversation,
  hitl: HitlOptions | undefined,
  server: CheckServer | undefined,
  userId: string | undefined,
) {
  const { messages, send, abort, sessionId, historyKey } = conversation;
  const owner = useMemo(
    () => ({ active: false, locked: false, entered: {} as CardAnswers, send, sessionId, historyKey }),
    [send, sessionId, historyKey],
  );
  useLayoutEffect(() => {
    owner.active = true;
    return () => {
      owner.active = false;
    };
  }, [owner]);

  const open = useMemo(() => latestCardRequest(messages, hitl), [messages, hitl]);
  const { isReady, draft, write, remove } = useAnswerDraft(owner, sessionId, open?.group);
  const [stored, setState] = useState<WizardState>();
  const own = stored?.owner === owner && stored.group.id === open?.group.id ? stored : undefined;
  const fresh =
    open && isReady
      ? { owner, group: open.group, userTurn: open.userTurn, ...(draft ?? answersSentBefore(open)) }
      : undefined;
  const state: WizardState | undefined = own ?? fresh;

  function keep({ answers, kept, manual, taken, sentAfter }: WizardState): void {
    write({ answers, kept: { ...kept, ...owner.entered }, manual, taken, sentAfter });
  }

  function enter(current: WizardState, cardId: string, answer: InteractionAnswer): void {
    owner.entered = { ...owner.entered, [cardId]: answer };
    keep(current);
  }

  function update(current: WizardState, changes: Partial<WizardState>): void {
    const next = { ...current, kept: { ...current.kept, ...owner.entered }, ...changes };
    owner.entered = {};
    setState(next);
    if (next.cancelled) remove();
    else keep(next);
  }

  /**
   * Resolves once the bot has received the response, or the user is asked about a task that it would replace. Rejects
   * otherwise, so that the card can be submitted again.
   */
  async function submitAnswers(
    current: WizardState,
    answers: CardAnswers,
    signal: AbortSignal,
  ): Promise<void> {
    const text = buildRequestUserInputResponse(
      current.group,
      current.group.cards.map(({ id }) => answers[id]),
    );
    const stop = () => {
      // The signal also aborts when the card is gone, because the answers were received or the session was left.
      if (owner.locked && owner.active) void abort();
    };
    signal.addEventListener('abort', stop);
    owner.locked = true;
    const isReceived = await deliverOnce(current, answers, text, signal).finally(() => {
      signal.removeEventListener('abort', stop);
      owner.locked = false;
    });
    if (isReceived && owner.active) setState({ ...current, received: true });
  }

  /**
   * Resolves to false if nothing was sent, because the session was left or the user has to be asked first. Answers
   * whose reply was lost aren't sent again if the server is carrying them out.
   */
  async function deliverOnce(
    current: WizardState,
    answers: CardAnswers,
    text: string,
    signal: AbortSignal,
  ): Promise<boolean> {
    const stoppable = server && { ...server, options: withSignal(server.options, signal) };
    let { sentAfter } = current;
    if (stoppable && sentAfter !== undefined) {
      await conversation.interruptUnheard();
      const id = await findStartedCompile(stoppable, sentAfter, current.group, answers, userId);
      if (id) {
        write({ answers: {}, kept: {}, received: true });
        conversation.tracking.track({ id, kind: 'compile' });
        return true;
      }
    }
    // The user has been asked about these very answers, and wants them.
    const isAgreed = answers === current.taken?.answers;
    const taken =
      stoppable && !isAgreed ? await findTakenTask(stoppable, current.group, answers, userId) : undefined;
    if (taken) {
      if (owner.active) update(current, { taken });
      return false;
    }
    sentAfter ??= stoppable && (await newestCompileId(stoppable));
    if (!owner.active) return false;
    const sent = { ...current, sentAfter, sent: true };
    setState(sent);
    keep(sent);
    if (await deliver(text)) return true;
    if (!owner.active) return false;
    // For an error without a message, the card shows its general text.
    throw new Error(sentAfter === undefined ? undefined : compileCardLabels().checkedBeforeRepeat);
  }

  function deliver(text: string): Promise<boolean> {
    return new Promise((resolve, reject) => {
      let isReceived = false;
      const onDelivered = () => {
        isReceived = true;
        write({ answers: {}, kept: {}, received: true });
        resolve(true);
      };
      send(text, onDelivered).then(() => {
        // The history shows the bot's reaction, so the mark isn't needed.
        if (isReceived) remove();
        else resolve(false);
      }, reject);
    });
  }

  return { owner, state, enter, update, submitAnswers };
}

/** Takes the answers from a response that the bot never received, and opens the last card again. */
function answersSentBefore({ group, response }: OpenRequest): AnswerDraft {
  const [text = ''] = textsOf(response);
  const kept = readCardAnswers(text, group);
  const isComplete = group.cards.every(({ id }) => kept[id]);
  const last = orderCompileCards(group).at(-1);
  const answers = Object.entries(isComplete ? kept : {}).filter(([id]) => id !== last?.id);
  return { answers: Object.fromEntries(answers), kept, manual: response !== undefined };
}
