import { isPlainObject, type PlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import { useDraftStore } from '@workspace-ui/context/draft-store';
import { useEffect, useState } from 'react';
import type { CardAnswers, CompileCardGroup } from '../compile-card';
import type { TakenTask } from './find-taken-task';

/** How far the user has got with a request. */
export interface AnswerDraft {
  answers: CardAnswers;
  /** Input on cards without a confirmed answer. It may be incomplete. */
  kept: CardAnswers;
  /** The user chose to edit the suggestions instead of confirming them. */
  manual?: boolean;
  /** The user is being asked about a task that these answers would replace. */
  taken?: TakenTask;
  /** The bot has the answers, though the history may not show its reaction: the page closed during the reply. */
  received?: boolean;
  /** Present once the answers were sent: the id of the compile task that was the newest one then, or an empty text. */
  sentAfter?: string;
}

/** Keeps the answers to an open request until the bot has received them, also over a reload. */
export function useAnswerDraft(
  owner: object,
  sessionId: string | undefined,
  group: CompileCardGroup | undefined,
) {
  const drafts = useDraftStore();
  const address = sessionId && group && `compile-answers:${sessionId}:${group.id}`;
  const [stored, setStored] = useState<{ owner: object; address: string; value: unknown }>();

  useEffect(() => {
    if (!drafts || !address) return;
    let isCurrent = true;
    void drafts.read(address).then((kept) => {
      if (isCurrent) setStored({ owner, address, value: kept?.value });
    });
    return () => {
      isCurrent = false;
    };
  }, [drafts, owner, address]);

  const isRead = stored?.owner === owner && stored.address === address;
  return {
    isReady: isRead || !drafts || !address,
    draft: isRead && group && stored.value ? readDraft(stored.value, group) : undefined,
    write: (draft: AnswerDraft) => address && drafts?.write(address, draft),
    remove: () => address && drafts?.remove(address),
  };
}

function readDraft(value: unknown, group: CompileCardGroup): AnswerDraft {
  const { answers, kept, manual, taken, received, sentAfter } = recordOrEmpty(value);
  return {
    answers: matchingAnswers(answers, group),
    kept: matchingAnswers(kept, group),
    manual: manual === true,
    taken: isPlainObject(taken) ? readTaken(taken, group) : undefined,
    received: received === true,
    sentAfter: textOrNothing(sentAfter),
  };
}

const readTaken = ({ answers, renamed }: PlainObject, group: CompileCardGroup): TakenTask => ({
  answers: matchingAnswers(answers, group),
  renamed: renamed ? matchingAnswers(renamed, group) : undefined,
});

function matchingAnswers(stored: unknown, { cards }: CompileCardGroup): CardAnswers {
  const byCard = recordOrEmpty(stored);
  const matching = cards.filter(({ id, request }) => recordOrEmpty(byCard[id]).kind === request.kind);
  return Object.fromEntries(matching.map(({ id }) => [id, byCard[id] as InteractionAnswer]));
}
