/*
 * Writes the user's answers to a card group as the JSON text of a user message, and reads such a
 * text back into answers. Both directions pair answers with cards by position, and the tool call
 * id ties a response to its group. Writing is strict and throws on a mismatch or an unusable
 * directory, while reading skips what it can't use. A host with its own `serialize` replaces the
 * wire form of its card, which then can't be read back here.
 */
import { isPlainObject, type PlainObject, recordOrEmpty } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import { readCardSchedule, writeCardSchedule } from '@workspace-ui/compile/card-schedule';
import { parseSourceUris, uniqueLines, validTarget } from '@workspace-ui/compile/source-uris';
import { normalizeHalvetUri } from '@workspace-ui/compile/uri-rules';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { CardAnswers, CompileCard, CompileCardGroup } from '../compile-card';

export interface CompileResponse {
  /**
   * Stays unknown because it comes from message text. `readCardAnswers` compares it with the
   * group's id before it uses any answer.
   */
  toolCallId: unknown;
  answers: unknown[];
}

export const SCHEMA_VERSION = '1.0';

const RESPONSE_TYPE = 'request_user_input_response';

/** Returns the text of the user message that answers a group. `answers` is in the order of the group's cards. */
export function buildRequestUserInputResponse(
  group: CompileCardGroup,
  answers: readonly (InteractionAnswer | undefined)[],
): string {
  const mismatch = () => new Error('Answers do not match the requested cards');
  if (answers.length !== group.cards.length) throw mismatch();
  return JSON.stringify({
    type: RESPONSE_TYPE,
    schema_version: SCHEMA_VERSION,
    tool_call_id: group.id,
    answers: group.cards.map((card, index) => {
      const answer = answers[index];
      // A missing answer fails here too, since its kind is undefined. Nothing is returned in that
      // case, so no partial response can be sent.
      if (answer?.kind !== card.request.kind) throw mismatch();
      return { card_type: card.cardType, title: card.title, value: serializeCardAnswer(card, answer) };
    }),
  });
}

/** Whether a text is a response to cards, of any schema version. */
export const isCompileResponse = (text: string): boolean => parseResponse(text) !== undefined;

export function readCompileResponse(text: string): CompileResponse | undefined {
  const { schema_version, tool_call_id: toolCallId, answers } = parseResponse(text) ?? {};
  return schema_version === SCHEMA_VERSION && Array.isArray(answers) ? { toolCallId, answers } : undefined;
}

/** Returns the answers in a response to the group, except those that only the host can read. */
export function readCardAnswers(text: string, group: CompileCardGroup): CardAnswers {
  const response = readCompileResponse(text);
  // Covers both a text that is no readable response and a response to another call. Without this
  // check, answers would land on unrelated cards that share a position.
  if (response?.toolCallId !== group.id) return {};
  const answers = group.cards.flatMap((card, index) => {
    // The stored `card_type` and title are not compared, so the order of the cards is what counts.
    // An answer that doesn't fit its card is left out and the others are kept.
    const answer = parseCardAnswer(card, recordOrEmpty(response.answers[index]).value);
    return answer ? [[card.id, answer] as const] : [];
  });
  return Object.fromEntries(answers);
}

function parseResponse(text: string): PlainObject | undefined {
  // Most user messages are prose, and a failed parse is slow.
  const value = text.includes(RESPONSE_TYPE) ? parseJsonBody(text) : undefined;
  return isPlainObject(value) && value.type === RESPONSE_TYPE ? value : undefined;
}

function serializeCardAnswer(card: CompileCard, answer: InteractionAnswer): unknown {
  const { cardType, request, options } = card;
  if (options?.serialize) return options.serialize(answer, card);
  // The caller has already matched the two kinds. Testing both again lets the compiler narrow both
  // types, since the time zone comes from the request and not from the answer.
  if (answer.kind === 'schedule' && request.kind === 'schedule')
    return writeCardSchedule(answer.value, request.timezone);
  if (answer.kind !== 'text') return answer.value;

  const text = answer.value;
  // A source is sent as a list of URIs, not as text. If the host made the question, the lines need
  // not be compile directories, so they are just made unique. The built-in question requires valid
  // directories and throws otherwise.
  if (cardType === 'compile_source') return options?.createRequest ? uniqueLines(text) : checkedSources(text);
  if (cardType !== 'compile_target') return text;
  // With a host question, text that can't be normalised as a URI is passed on as typed.
  return options?.createRequest ? (normalizeHalvetUri(text) ?? text) : checkedTarget(text);
}

function parseCardAnswer({ request, options }: CompileCard, value: unknown): InteractionAnswer | undefined {
  // The value is in a form that the host chose, so reading it as a plain answer could fill the
  // card wrongly.
  if (options?.serialize) return undefined;
  if (request.kind === 'schedule') {
    const schedule = readCardSchedule(value);
    return schedule && { kind: 'schedule', value: schedule };
  }
  const text = Array.isArray(value) ? value.join('\n') : value;
  const isText = request.kind === 'text' || request.kind === 'choice';
  return isText && typeof text === 'string' ? { kind: request.kind, value: text } : undefined;
}

function checkedSources(text: string): string[] {
  // Malformed input and input without any directory both end in the error.
  const uris = parseSourceUris(text);
  if (!uris?.length) throw new Error('Invalid compile source directories');
  return uris;
}

function checkedTarget(text: string): string {
  const uri = validTarget(text);
  if (!uri) throw new Error('Invalid compile output directory');
  return uri;
}
