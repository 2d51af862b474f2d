import { isPlainObject, type PlainObject } from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import { writeCardSchedule } from '@workspace-ui/compile/card-schedule';
import { parseSourceUris, uniqueLines, validTarget } from '@workspace-ui/compile/source-uris';
import { normalizeHalvetUri } from '@workspace-ui/compile/uri-rules';
import type { InteractionAnswer } from '@workspace-ui/components/halvet-bot/cards/interaction-request';
import type { CompileCard, CompileCardGroup } from '../compile-card';
import { SCHEMA_VERSION } from './compile-requests';

export interface CompileResponse {
  toolCallId: unknown;
  answers: unknown[];
}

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

function parseResponse(text: string): PlainObject | undefined {
  // Most user messages are prose, and a failed parse is slow.
  const value = text.includes(RESPONSE_TYPE) ? parseJsonBody(text) : undefined;
  return isPlainObject(value) && value.type === RESPONSE_TYPE ? value : undefined;
}

function serializeCardAnswer(card: CompileCard, answer: InteractionAnswer): unknown {
  const { cardType, request, options } = card;
  if (options?.serialize) return options.serialize(answer, card);
  if (answer.kind === 'schedule' && request.kind === 'schedule')
    return writeCardSchedule(answer.value, request.timezone);
  if (answer.kind !== 'text') return answer.value;

  const text = answer.value;
  if (cardType === 'compile_source') return options?.createRequest ? uniqueLines(text) : checkedSources(text);
  if (cardType !== 'compile_target') return text;
  return options?.createRequest ? (normalizeHalvetUri(text) ?? text) : checkedTarget(text);
}

function checkedSources(text: string): string[] {
  const uris = parseSourceUris(text);
  if (!uris?.length) throw new Error('Invalid compile source directories');
  return uris;
}

function checkedTarget(text: string): string {
  const uri = validTarget(text);
  if (!uri) throw new Error('Invalid compile output directory');
  return uri;
}
