/*
 * Finds card requests in a conversation and turns them into groups of cards with typed questions.
 * Completed calls of the request tool are filtered out of the assistant messages, their output is
 * unwrapped to a versioned payload, and its cards are parsed one by one. Host options may supply
 * the question for a card before the built-in rules are tried. `latestCardRequest` adds the
 * position in the history: it looks behind the last received user message and picks the last group
 * there.
 */
import {
  isFilledText,
  isPlainObject,
  type PlainObject,
  recordOrEmpty,
  textOrNothing,
} from '@ui-base/records/plain-object';
import { parseJsonBody } from '@workspace-ui/client/response-body';
import type { HalvetBotMessage } from '@workspace-ui/components/halvet-bot/model/bot-message';
import { foldToolResults } from '@workspace-ui/components/halvet-bot/model/fold-tool-results';
import type { CompileCard, CompileCardGroup, HitlOptions, HostCardOptions, WireCard } from '../compile-card';
import { compileCardRequest } from './compile-card-request';
import { SCHEMA_VERSION } from './compile-response';
import { encodeSuggestions } from './encode-suggestions';
import { findUnreceivedResponses } from './received-responses';

const MCP_SERVER = 'quorindale-mcp';
const TOOL = 'request_user_input';
/**
 * The same tool can be reported under its bare name, with an `mcp_` prefix and the server, or as
 * server and name joined by a dot.
 */
const TOOL_NAMES = [TOOL, `mcp_${MCP_SERVER}_${TOOL}`, `${MCP_SERVER}.${TOOL}`];

export interface OpenRequest {
  group: CompileCardGroup;
  /** The user message that led to the request. */
  userTurn?: HalvetBotMessage;
  /** A response to it that the bot never received. */
  response?: HalvetBotMessage;
}

/** Returns the request that is open for answering: the last one after the last message that the bot received. */
export function latestCardRequest(
  messages: readonly HalvetBotMessage[],
  hitl?: HitlOptions,
): OpenRequest | undefined {
  const unreceived = findUnreceivedResponses(messages);
  // Unreceived responses are skipped, so the request before them stays in reach. If no user
  // message is left, the index is -1: the slice then covers the whole history and `userTurn` is
  // undefined.
  const start = messages.findLastIndex((message) => message.role === 'user' && !unreceived.has(message));
  const reply = messages.slice(start + 1);
  const group = collectCompileRequests(reply, hitl).at(-1);
  // A user message in this range must be an unreceived response, because `start` is the last one
  // that is not. The latest try wins.
  const response = reply.findLast(({ role }) => role === 'user');
  return group && { group, userTurn: messages[start], response };
}

export function collectCompileRequests(
  messages: readonly HalvetBotMessage[],
  hitl?: HitlOptions,
): CompileCardGroup[] {
  // Messages that are still streaming or that carry a client error are left out, so a half-written
  // reply opens no cards.
  return messages
    .filter((message) => message.role === 'assistant' && !message.streaming && !message.clientError)
    .flatMap(({ parts }) => foldToolResults(parts))
    .flatMap((part) => {
      const isRequest = part.type === 'tool' && part.status === 'completed' && isRequestUserInputTool(part);
      return (isRequest && parseCompileRequest(part.output, part.id, hitl)) || [];
    });
}

/** Returns nothing if any card is unknown or malformed: a partial answer would be of no use to the bot. */
export function parseCompileRequest(
  output: unknown,
  toolCallId: string,
  hitl?: HitlOptions,
): CompileCardGroup | undefined {
  const { schema_version, cards: wireCards } = parseToolStructuredContent(output) ?? {};
  if (!toolCallId || schema_version !== SCHEMA_VERSION || !Array.isArray(wireCards)) return undefined;
  // The id joins the call and the position, as in `call:0` and `call:1`, so two cards of the same
  // type stay distinct. Stored answers are keyed by it.
  const cards = wireCards.map((wire, index) => parseCard(wire, `${toolCallId}:${index}`, hitl));
  return cards.length > 0 && cards.every((card) => card !== undefined)
    ? { id: toolCallId, cards }
    : undefined;
}

export function hostCardOptions(card: WireCard, hitl: HitlOptions = {}): HostCardOptions | undefined {
  const { cards = {}, configureCard } = hitl;
  // The card type comes from the bot, so a plain lookup of `constructor` would find the member
  // inherited from `Object.prototype`. `configureCard` comes first, and the table is used when it
  // returns nothing.
  return configureCard?.(card) ?? (Object.hasOwn(cards, card.cardType) ? cards[card.cardType] : undefined);
}

const isRequestUserInputTool = ({ server, name }: { server?: string; name: string }): boolean =>
  (!server || server === MCP_SERVER) && TOOL_NAMES.includes(name);

/** The payload is the output itself, its `structuredContent`, or the JSON in its MCP text content. */
function parseToolStructuredContent(output: unknown): PlainObject | undefined {
  const result = typeof output === 'string' ? parseJsonBody(output) : output;
  if (!isPlainObject(result) || result.isError === true || result.is_error === true) return undefined;
  // The order matters: `structuredContent` wins wherever it is present. If it is not a record, the
  // result is empty and fails the version check, with no fallback to the text content.
  if ('structuredContent' in result) return recordOrEmpty(result.structuredContent);
  if ('schema_version' in result) return result;
  if (!Array.isArray(result.content)) return undefined;
  const texts = result.content.map(recordOrEmpty).filter(({ type }) => type === 'text');
  // The texts are joined without a separator, because the JSON may be split at any character. A
  // line break put inside a string literal would make it invalid.
  return recordOrEmpty(parseJsonBody(texts.map(({ text }) => textOrNothing(text) ?? '').join('')));
}

function parseCard(wire: unknown, id: string, hitl: HitlOptions | undefined): CompileCard | undefined {
  const { card_type: cardType, title, payload } = recordOrEmpty(wire);
  if (!isFilledText(cardType) || !isFilledText(title) || !isPlainObject(payload)) return undefined;
  // Suggestions are encoded before the host or the built-in rules see the card, so both work with
  // the same URIs.
  const card = { id, cardType, title, payload: encodeSuggestions(cardType, payload) };
  const options = hostCardOptions(card, hitl);
  // A host that returns no question falls back to the built-in one. A card type the built-in rules
  // don't know therefore needs a host question, or the whole group is dropped.
  const request = options?.createRequest?.(card) ?? compileCardRequest(card);
  return request && { ...card, request, options };
}
