/*
 * Checks the way of a card request through the protocol: recognising it in tool output, deciding
 * whether it is still open, ordering its cards, and writing and summarising the response. Most
 * cases build a short message history from the sample cards and look only at whether a request is
 * found. The last test goes the full round, from typed answers to wire text and back to readable
 * summaries.
 */
import type {
  HalvetBotMessage,
  HalvetBotPart,
  ToolPart,
} from '@workspace-ui/components/halvet-bot/model/bot-message';
import { expect, test } from 'vitest';
import { annotateAnswerSummaries } from '../flow/answer-summaries';
import { orderCompileCards } from '../flow/card-order';
import { card, cardsOutput, requestMessage, userMessage } from '../testing/sample-cards';
import { latestCardRequest, parseCompileRequest } from './compile-requests';
import { buildRequestUserInputResponse } from './compile-response';

const OUTPUT = cardsOutput([card('name')]);
const JSON_TEXT = JSON.stringify(OUTPUT);
/**
 * Parses the cards as the output of one completed call whose id is `call`, so the group is
 * undefined as soon as one card is bad.
 */
const groupOf = (...cards: object[]) => parseCompileRequest(cardsOutput(cards), 'call');

test.each<[string, Partial<ToolPart>, boolean]>([
  ['a JSON text', { output: JSON_TEXT }, true],
  ['structured content', { output: { structuredContent: OUTPUT } }, true],
  [
    'MCP text in two halves',
    {
      output: {
        content: [JSON_TEXT.slice(0, 9), JSON_TEXT.slice(9)].map((text) => ({ type: 'text', text })),
      },
    },
    true,
  ],
  ['an error result', { output: { ...OUTPUT, isError: true } }, false],
  ['a numeric version', { output: { ...OUTPUT, schema_version: 1 } }, false],
  ['a tool of another server', { server: 'other' }, false],
  ['a running tool', { status: 'running' }, false],
])('%s as a request', (_, change, isRequest) => {
  // The base part is a valid request, and `change` is spread last, so a row alters just the
  // property it is about.
  const part: ToolPart = {
    type: 'tool',
    id: 'call',
    name: 'request_user_input',
    status: 'completed',
    output: OUTPUT,
    ...change,
  };
  expect(latestCardRequest([{ id: 'm', role: 'assistant', parts: [part] }]) !== undefined).toBe(isRequest);
});

// Two unanswered requests in a row leave the later one open, and a plain user message closes both.
test('only the last request after the last user message is open', () => {
  const requests = ['a', 'b'].map((id) => requestMessage([card('name')], id));
  expect(latestCardRequest(requests)?.group.id).toBe('b');
  expect(latestCardRequest([...requests, userMessage('never mind')])).toBeUndefined();
});

/**
 * The type alone makes this a response. It has no schema version or answers, which shows that
 * finding unreceived responses doesn't depend on them.
 */
const RESPONSE = userMessage('{"type":"request_user_input_response"}');
const reply = (part: HalvetBotPart): HalvetBotMessage => ({ id: 'reply', role: 'assistant', parts: [part] });

// The copy `{ ...RESPONSE }` is a separate object, since unreceived messages are kept in a set by
// identity. With two tries and no reply, both are unreceived, so the search starts at the request
// itself. A text after the second try marks that one as received, the search starts behind it, and
// no request is found.
test.each<[string, HalvetBotMessage[], boolean]>([
  ['no reply', [RESPONSE], true],
  ['nothing but reasoning', [RESPONSE, reply({ type: 'reasoning', text: 'Hm' })], true],
  ['no reply to a second try', [RESPONSE, { ...RESPONSE }], true],
  ['a text', [RESPONSE, reply({ type: 'text', text: 'Started' })], false],
  [
    'a text after the second try',
    [RESPONSE, { ...RESPONSE }, reply({ type: 'text', text: 'Started' })],
    false,
  ],
  ['another message of the user', [RESPONSE, userMessage('never mind')], false],
])('a stored response that is followed by %s', (_, later, isOpen) => {
  expect(latestCardRequest([requestMessage([card('name')]), ...later]) !== undefined).toBe(isOpen);
});

test.each([
  { ...card('name'), card_type: 'constructor' },
  card('output_type', { options: [] }),
  card('output_type', { options: ['a', 'b'].map((label) => ({ label, value: 'same' })) }),
  card('target', { suggested_value: null }),
  card('source', { suggested_values: [' '] }),
  card('schedule', { initial_value: null }),
  card('schedule', { initial_value: { frequency: 'daily', time: '9:30' } }),
  card('schedule', { initial_value: { frequency: 'daily', time: '09:30', timezone: 'Mars/Base' } }),
])('one malformed card hides the whole request: %j', (malformed) => {
  // The skill card with an empty payload is valid on its own, so the undefined group below is due
  // to the malformed card.
  expect(groupOf(card('skill', {}))).toBeDefined();
  expect(groupOf(card('skill', {}), malformed)).toBeUndefined();
});

test('the target is asked after what its recommendations need, and the optional cards last', () => {
  // Sent in a deliberately mixed order, so that the expected order can't come from leaving the
  // cards as they are.
  const sent = ['schedule', 'output_type', 'instruction', 'target', 'skill', 'source', 'name'] as const;
  const shown = orderCompileCards(groupOf(...sent.map((type) => card(type)))!);
  expect(shown.map(({ title }) => title).join(' ')).toBe(
    'output_type source name target skill instruction schedule',
  );
});

test('a response is written in the wire form and summarised for reading', () => {
  const cards = [card('output_type'), card('source'), card('instruction'), card('schedule')];
  // The answers follow the order of `cards`. The source text repeats one directory with and
  // without a trailing slash and has a blank line, and the summary below lists that directory
  // once.
  const text = buildRequestUserInputResponse(groupOf(...cards)!, [
    { kind: 'choice', value: 'daily_report' },
    { kind: 'text', value: 'halvet://resources/a/\n\nhalvet://resources/a\nhalvet://~/b' },
    { kind: 'text', value: '' },
    { kind: 'schedule', value: { mode: 'weekly', time: '07:05', weekday: 3 } },
  ]);
  // Weekday 3 is written as `wednesday`. The sample card names no time zone, so the default one
  // appears in the response.
  expect(text).toContain(
    '"value":{"frequency":"weekly","time":"07:05","timezone":"Asia/Shanghai","weekday":"wednesday"}',
  );

  const messages = [requestMessage(cards), userMessage(text)];
  const summarized = annotateAnswerSummaries(messages)[1];
  expect(summarized?.answerSummary?.map(({ value }) => value)).toEqual([
    '日报',
    'halvet://resources/a\nhalvet://~/b',
    '未填写',
    '每周三 07:05',
  ]);
  // `toBe` checks identity: a further message must not produce a new object for a message that was
  // already summarised.
  expect(annotateAnswerSummaries([...messages, userMessage('thanks')])[1]).toBe(summarized);

  // Reversed cards no longer fit the answers by position. The input array itself must come back
  // then, not a copy with partial summaries.
  const mismatched = [requestMessage(cards.toReversed()), userMessage(text)];
  expect(annotateAnswerSummaries(mismatched)).toBe(mismatched);
});
