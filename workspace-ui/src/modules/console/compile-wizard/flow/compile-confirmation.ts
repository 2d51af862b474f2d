/*
 * Tries to answer a whole request with the bot's suggestions, so that the user can confirm it in
 * one step. It is all or nothing: a follow-up question, a repeated card type, a host-defined card
 * or a card without a usable suggestion gives undefined. The answers are collected by card id
 * together with the rows to show, and the URIs among them are returned separately for the later
 * checks.
 */
import { textOrNothing } from '@ui-base/records/plain-object';
import { isValidName } from '@workspace-ui/compile/compile-name';
import {
  parseSourceUris,
  sourceTargetRelation,
  uniqueLines,
  validTarget,
} from '@workspace-ui/compile/source-uris';
import { normalizeHalvetUri } from '@workspace-ui/compile/uri-rules';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { ConfirmedUris } from '../checks/answer-checks';
import {
  answeredText,
  type CardAnswers,
  type CompileCard,
  type CompileCardGroup,
  isBuiltInCardType,
} from '../compile-card';
import { isCompileResponse } from '../protocol/compile-response';
import { describeCardSchedule } from './describe-schedule';

export interface CompileConfirmation extends ConfirmedUris {
  answers: CardAnswers;
  rows: { label: string; value: string }[];
}

interface Suggestion {
  answer: InteractionAnswer;
  shown: string;
}

const ROW_ORDER = [
  'compile_name',
  'compile_source',
  'compile_target',
  'compile_skill',
  'compile_instruction',
  'compile_schedule',
];

/** Returns the bot's suggestions as one set of answers, if every card has a usable one. */
export function buildCompileConfirmation(
  group: CompileCardGroup,
  userText: string | undefined,
  userId?: string,
): CompileConfirmation | undefined {
  // A request that follows an answer is a follow-up question, and is always asked card by card.
  if (userText !== undefined && isCompileResponse(userText)) return undefined;
  // The answers are looked up by type below, so each type may occur only once. Two source cards
  // and a name are 2 types for 3 cards, and are refused.
  if (new Set(group.cards.map(({ cardType }) => cardType)).size < group.cards.length) return undefined;

  const { confirmationTitles, empty } = compileCardLabels();
  const answers: Record<string, InteractionAnswer> = {};
  const rows: CompileConfirmation['rows'] = [];
  for (const card of sortCompileCards(group.cards)) {
    // A card with host options never has a suggestion here, which ends the attempt for the whole
    // group.
    const suggestion = card.options ? undefined : suggestedAnswer(card);
    if (!suggestion || !isBuiltInCardType(card.cardType)) return undefined;
    answers[card.id] = suggestion.answer;
    rows.push({ label: confirmationTitles[card.cardType], value: suggestion.shown || empty });
  }

  const sources = uniqueLines(answeredText(group, answers, 'compile_source') ?? '');
  const target = answeredText(group, answers, 'compile_target');
  const skill = normalizeHalvetUri(answeredText(group, answers, 'compile_skill') ?? '');
  // Any relation reported between target and sources rules out the confirmation. A request without
  // a target skips this test.
  return target && sourceTargetRelation(target, sources, userId)
    ? undefined
    : { answers, rows, sources, target, skill };
}

/** Sorts the cards by `ROW_ORDER`. A card of another type keeps its position. */
function sortCompileCards(cards: readonly CompileCard[]): CompileCard[] {
  const rank = ({ cardType }: CompileCard) => ROW_ORDER.indexOf(cardType);
  const ranked = cards.filter((card) => rank(card) >= 0).sort((a, b) => rank(a) - rank(b));
  // Ranked cards are dealt out in order to the positions that ranked cards held: source, output
  // type, name becomes name, output type, source.
  return cards.map((card) => (rank(card) >= 0 && ranked.shift()) || card);
}

function suggestedAnswer({ cardType, request, payload }: CompileCard): Suggestion | undefined {
  if (request.kind === 'schedule') {
    const value = request.initialValue;
    return { answer: { kind: 'schedule', value }, shown: describeCardSchedule(value, request.timezone) };
  }
  if (request.kind === 'choice') {
    const only = request.options.length === 1 ? request.options[0] : undefined;
    // The suggested value wins if it is an option, else a single option is taken. Two options
    // without a matching suggestion leave `value` undefined, and the choice stays with the user.
    const { value, label } =
      request.options.find((option) => option.value === payload.suggested_value) ?? only ?? {};
    // A skill must also be a URI that can be normalized, as the confirmation returns it in that
    // form.
    if (!value || (cardType === 'compile_skill' && !normalizeHalvetUri(value))) return undefined;
    return { answer: { kind: 'choice', value }, shown: textOrNothing(label) ?? value };
  }
  const value =
    request.kind === 'text'
      ? suggestedText(cardType, request.initialValue, payload.suggested_values)
      : undefined;
  // An empty text is still an answer, and its row shows the `empty` label. Only undefined means
  // that there is no suggestion.
  return value === undefined ? undefined : { answer: { kind: 'text', value }, shown: value };
}

function suggestedText(
  cardType: string,
  initialValue: string | undefined,
  sources: unknown,
): string | undefined {
  switch (cardType) {
    case 'compile_name':
      return isValidName(initialValue) ? initialValue : undefined;
    case 'compile_source':
      // Sources come from the payload's list, not from the initial value. A missing list, or one
      // that doesn't parse, counts as no suggestion.
      return (Array.isArray(sources) && parseSourceUris(sources.join('\n'))?.join('\n')) || undefined;
    case 'compile_target':
      return validTarget(initialValue);
    // Other texts, such as the instruction, may be left out, so a missing value becomes an empty
    // answer.
    default:
      return initialValue ?? '';
  }
}
