/*
 * Turns the JSON responses among the user's messages into label and value rows. Each response is
 * matched to its request by tool call id, and each answer to its card by position; host options,
 * option labels and the card type then decide how the value reads. If one answer can't be
 * described, the message stays as it is. Unchanged messages and lists keep their identity, so that
 * consumers can compare by reference.
 */
import { isFilledText, isPlainObject, recordOrEmpty, textOrNothing } from '@ui-base/records/plain-object';
import { displayHalvetUri } from '@ui-base/resource-uri/display-uri';
import { DEFAULT_TIMEZONE, readCardSchedule } from '@workspace-ui/compile/card-schedule';
import { compileCardLabels } from '@workspace-ui/components/context-picker/compile/compile-card-labels';
import type {
  AnswerSummaryEntry,
  HalvetBotMessage,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import {
  type CompileCard,
  type CompileCardGroup,
  type HitlOptions,
  isBuiltInCardType,
} from '../compile-card';
import { collectCompileRequests, hostCardOptions } from '../protocol/compile-requests';
import { type CompileResponse, readCompileResponse } from '../protocol/compile-response';
import { describeCardSchedule } from './describe-schedule';

/** The last annotated copy of each message, so that an unchanged message isn't rendered again. */
const annotatedCopies = new WeakMap<HalvetBotMessage, HalvetBotMessage>();

/** Gives each response message the rows that are shown in place of its JSON. */
export function annotateAnswerSummaries(
  messages: readonly HalvetBotMessage[],
  hitl?: HitlOptions,
): readonly HalvetBotMessage[] {
  // Collected at the first response and then reused, so a conversation without responses doesn't
  // pay for it.
  let groups: CompileCardGroup[] | undefined;
  const annotated = messages.map((message) => {
    const part = message.role === 'user' && message.parts.length === 1 ? message.parts[0] : undefined;
    const response = part?.type === 'text' ? readCompileResponse(part.text) : undefined;
    if (!response) return message;
    groups ??= collectCompileRequests(messages, hitl);
    // If an id occurs more than once, the latest request counts.
    const group = groups.findLast(({ id }) => id === response.toolCallId);
    const rows = summarizeCompileResponse(response, group, hitl);
    return rows ? withSummary(message, rows) : message;
  });
  return annotated.some((message, index) => message !== messages[index]) ? annotated : messages;
}

function withSummary(message: HalvetBotMessage, answerSummary: AnswerSummaryEntry[]): HalvetBotMessage {
  const known = annotatedCopies.get(message);
  // The rows are built anew on each call, so they are compared by content. A change, for example
  // in the host's summary, replaces the stored copy.
  if (known && JSON.stringify(known.answerSummary) === JSON.stringify(answerSummary)) return known;
  const copy = { ...message, answerSummary };
  annotatedCopies.set(message, copy);
  return copy;
}

function summarizeCompileResponse(
  { toolCallId, answers }: CompileResponse,
  group: CompileCardGroup | undefined,
  hitl: HitlOptions | undefined,
): AnswerSummaryEntry[] | undefined {
  if (!isFilledText(toolCallId) || answers.length === 0) return undefined;
  const rows = answers.map((answer, index) =>
    summarizeAnswer(answer, `${toolCallId}:${index}`, group?.cards[index], hitl),
  );
  // A partial summary would hide an answer, so a single undescribed one drops all rows.
  return rows.every((row) => row !== undefined) ? rows : undefined;
}

/** `card` is missing when the request is no longer among the messages. */
function summarizeAnswer(
  answer: unknown,
  id: string,
  card: CompileCard | undefined,
  hitl: HitlOptions | undefined,
): AnswerSummaryEntry | undefined {
  const { card_type: cardType, title, value } = recordOrEmpty(answer);
  // A type that differs from the card's shows that position and request don't match. A null value
  // passes, and a built-in text card then shows the `empty` label for it.
  if (!isFilledText(cardType) || value === undefined || (card && card.cardType !== cardType))
    return undefined;
  const label = isFilledText(title) ? title : (card?.title ?? cardType);
  const wireCard = card ?? { id, cardType, title: label, payload: {} };
  const options = card ? card.options : hostCardOptions(wireCard, hitl);
  if (!options && !isBuiltInCardType(cardType)) return undefined;
  // The host's summary comes first. If it returns undefined or null, the value is described here.
  const text = options?.summarize?.(value, wireCard) ?? describeValue(value, cardType, card);
  return text === undefined ? undefined : { label, value: text || compileCardLabels().empty };
}

function describeValue(value: unknown, cardType: string, card: CompileCard | undefined): string | undefined {
  const options = card?.request.kind === 'choice' ? card.request.options : [];
  const optionLabel = textOrNothing(options.find((option) => option.value === value)?.label);
  if (optionLabel !== undefined) return optionLabel;
  if (cardType === 'compile_target' && typeof value === 'string') return displayHalvetUri(value);
  if (cardType !== 'compile_schedule') return valueAsText(value);
  const schedule = readCardSchedule(value);
  const timezone = textOrNothing(recordOrEmpty(value).timezone);
  // An unreadable schedule gives undefined and thereby drops the summary. The timezone is named
  // only if it differs from the default.
  return schedule && describeCardSchedule(schedule, timezone === DEFAULT_TIMEZONE ? undefined : timezone);
}

/**
 * Flattens nested values into lines: `{ a: [1, 2], b: null }` becomes "a: 1", "2" and "b: ".
 */
function valueAsText(value: unknown): string {
  if (Array.isArray(value)) return value.map(valueAsText).join('\n');
  if (!isPlainObject(value)) return String(value ?? '');
  return Object.entries(value)
    .map(([key, item]) => `${key}: ${valueAsText(item)}`)
    .join('\n');
}
