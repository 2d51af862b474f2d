import { logOf, outlineOf, recallOf } from '@main/features/activity/testing/logs';
import { expect, test } from 'vitest';
import { parseOpenclawSessionJsonl } from './openclaw';

const said = (role: string, text: string) => ({
  type: 'message',
  message: { role, content: [{ type: 'text', text }] },
});

const TIME = '[Tue 2026-06-02 09:10 UTC]';
const SENDER = 'Sender (untrusted metadata):\n```json\n{\n\n  "name": "mei"\n}\n```';
const CONTEXT =
  'Conversation context (untrusted, chronological, selected for current message):\n#7 Hi\n#8 Ho';

test.each([
  ['a time', `${TIME} Which gate leaks?`, 'Which gate leaks?'],
  ['a note of the system', `System: [2026-06-02] Node\nconnected\n\n${SENDER}\n\n${TIME} Which?`, 'Which?'],
  ['the conversation so far', `${CONTEXT}\n\nWhich gate leaks?\n\nAnd why?`, 'Which gate leaks?\n\nAnd why?'],
  ['recalled memories', `${recallOf('a')}\n\n${TIME} Which?`, 'Which?'],
])('%s in front of a prompt is taken off', (_, text, prompt) => {
  expect(parseOpenclawSessionJsonl(logOf([said('user', text)]))?.turns[0]?.userPrompt).toBe(prompt);
});

test.each(['[todo] Repair it', '[2026-06-02] Repair it', 'System: it leaks', 'Notes (untrusted): it leaks'])(
  '%j stays as it was typed',
  (text) => {
    expect(parseOpenclawSessionJsonl(logOf([said('user', text)]))?.turns[0]?.userPrompt).toBe(text);
  },
);

test.each([
  '[OpenClaw heartbeat poll]',
  `${TIME} [Subagent Context] You survey the gate.`,
  `System: [2026-06-02] Node connected`,
  SENDER,
])('%j is no prompt, and the response to it no reply', (text) => {
  const log = logOf([
    said('user', 'Which?'),
    said('assistant', 'North'),
    said('user', text),
    said('assistant', 'Ok'),
  ]);
  expect(outlineOf(parseOpenclawSessionJsonl(log))?.turns).toEqual([
    { prompt: 'Which?', reply: 'North', recalled: [] },
  ]);
});
