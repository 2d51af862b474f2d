import { logOf, outlineOf, recallOf } from '@main/features/activity/testing/logs';
import { describe, expect, test } from 'vitest';
import { sessionParserOf } from '.';
import { LOG_CUT_LINE } from './session-parse-input';

interface Dialect {
  prompt(text: string, turn: number): unknown[];
  reply(text: string, turn: number): unknown[];
}

const codex: Dialect = {
  prompt: (text) => [codexMessage('user', text)],
  reply: (text) => [codexMessage('assistant', text)],
};

const claude: Dialect = {
  prompt: (text) => [{ type: 'user', message: { content: text } }],
  reply: (text) => [{ type: 'assistant', message: { content: [{ type: 'text', text }] } }],
};

const codebuddy: Dialect = {
  prompt: (text) => [{ type: 'message', role: 'user', content: text }],
  reply: (text) => [{ type: 'message', role: 'assistant', content: text }],
};

const roleAndContent: Dialect = {
  prompt: (content) => [{ role: 'user', content }],
  reply: (content) => [{ role: 'assistant', content }],
};

let lastStep = 0;

const DIALECTS: Record<string, Dialect> = {
  antigravity: {
    prompt: (content) => [{ step_index: ++lastStep, type: 'USER_INPUT', source: 'USER_EXPLICIT', content }],
    reply: (content) => [{ step_index: ++lastStep, type: 'PLANNER_RESPONSE', content }],
  },
  'claude-code': claude,
  codebuddy,
  codex,
  copilot: {
    prompt: (content) => [{ type: 'user.message', data: { content } }],
    reply: (content) => [{ type: 'assistant.message', data: { content } }],
  },
  cursor: roleAndContent,
  dsh: {
    prompt: (content) => [{ type: 'user/message', data: { content } }],
    reply: (content) => [{ type: 'assistant/message', data: { content } }],
  },
  hermes: roleAndContent,
  kimicode: {
    prompt: (content) => [{ type: 'context.append_message', message: { role: 'user', content } }],
    reply: (text, turnId) => [
      {
        type: 'context.append_loop_event',
        event: { type: 'content.part', turnId, part: { type: 'text', text } },
      },
    ],
  },
  'mosk-cli': codex,
  openclaw: claude,
  pi: {
    prompt: (content) => [{ type: 'message', message: { role: 'user', content } }],
    reply: (content) => [{ type: 'message', message: { role: 'assistant', content } }],
  },
  qoder: claude,
  workbuddy: codebuddy,
  zcode: {
    prompt: (content, turn) => [
      { turnId: `turn-${turn}`, request: { messages: [{ role: 'user', content }] }, response: {} },
    ],
    reply: (text, turn) => [
      {
        turnId: `turn-${turn}`,
        request: {
          messages: [
            { role: 'user', content: 'Lost' },
            { role: 'tool', content: '' },
          ],
        },
        response: { text },
      },
    ],
  },
};

describe.each(Object.entries(DIALECTS))(
  'a long log of %s, cut in the middle',
  (agentId, { prompt, reply }) => {
    const parse = sessionParserOf(agentId);

    test.each([
      ['within a later turn', 2],
      ['within the turn that was open', 1],
    ])('keeps replies from behind the cut away from prompts before it, cut %s', (_, cutTurn) => {
      const log = logOf([
        ...prompt('First', 1),
        ...reply('Seen', 1),
        LOG_CUT_LINE,
        ...reply('Of a lost prompt', cutTurn),
        ...prompt('Last', 3),
        ...reply('Done', 3),
      ]);
      const detail = parse(log);
      expect(outlineOf(detail)?.turns).toEqual([
        { prompt: 'First', reply: 'Seen', recalled: [] },
        { prompt: 'Last', reply: 'Done', recalled: [] },
      ]);
      expect(detail?.gaps).toEqual([1]);
    });

    test('knows that its end was left out', () => {
      const log = logOf([...prompt('First', 1), ...reply('Seen', 1), LOG_CUT_LINE]);
      expect(parse(log)?.gaps).toEqual([1]);
      expect(parse(logOf(prompt('First', 1)))?.gaps).toEqual([]);
    });

    test('shows nothing of a tail without a prompt', () => {
      expect(parse(logOf(reply('Of a lost prompt', 2)))).toBeNull();
    });
  },
);

test('a recall from one side of the cut is not given to a prompt on the other', () => {
  const recall = (name: string) => ({ type: 'attachment', attachment: { content: recallOf(name) } });
  const log = logOf([
    recall('before'),
    LOG_CUT_LINE,
    recall('of-a-lost-prompt'),
    ...claude.reply('Of a lost prompt', 1),
    ...claude.prompt('Last', 2),
    recall('last'),
  ]);
  expect(outlineOf(sessionParserOf('claude-code')(log))?.turns).toEqual([
    { prompt: 'Last', reply: '', recalled: ['last'] },
  ]);
});

function codexMessage(role: string, text: string) {
  return { type: 'response_item', payload: { type: 'message', role, content: [{ text }] } };
}
