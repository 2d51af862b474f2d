import {
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
} from '@main/features/activity/testing/logs';
import { expect, test } from 'vitest';
import { parseCursorSessionJsonl } from './cursor';

const said = (role: string, ...texts: string[]) => ({
  role,
  message: { content: texts.map((text) => ({ type: 'text', text })) },
});

const asked = (text: string) =>
  said('user', `<timestamp>Monday</timestamp>\n<user_query>\n${text}\n</user_query>`);

test('reads a transcript, which has neither title nor times', () => {
  const log = logOf([
    said('user', SESSION_START),
    asked('Why is the basket empty?'),
    said('user', `<timestamp>Monday</timestamp>${recallOf('basket-bug')}`),
    said('assistant', 'Let me look.', '[REDACTED]'),
    { role: 'assistant', message: { content: [{ type: 'tool_use', name: 'Shell', input: {} }] } },
    said('assistant', '[REDACTED]'),
    said('assistant', 'The cookie has expired.'),
    said('assistant', 'Shall I fix it?'),
    said('user', `${recallOf('fixes')}<user_query>Yes</user_query>`),
  ]);
  const detail = parseCursorSessionJsonl({ ...log, hookState: { capturedSinceCommit: 0 } });
  expect(outlineOf(detail)).toEqual({
    title: 'Why is the basket empty?',
    project: 'cursor',
    turns: [
      {
        prompt: 'Why is the basket empty?',
        reply: 'Let me look.\n\nThe cookie has expired.\n\nShall I fix it?',
        recalled: ['basket-bug'],
      },
      { prompt: 'Yes', reply: '', recalled: ['fixes'] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START },
    summary: { id: 'file-name', startedAt: log.fileMtimeIso, updatedAt: log.fileMtimeIso, committed: true },
  });
});

test('the session’s start may come with the first prompt, and is a recall when it comes again', () => {
  const log = logOf([asked(`${SESSION_START}One`), asked(`${SESSION_START}Two`)]);
  const detail = parseCursorSessionJsonl(log);
  expect(detail?.sessionStart?.fullText).toContain(SESSION_START);
  expect(detail?.turns.map(({ injectedChars }) => injectedChars > 0)).toEqual([false, true]);
});

test('the plug-in’s own run is no session', () => {
  expect(parseCursorSessionJsonl(logOf([asked(COMPRESSOR_PROMPT), said('assistant', 'Short.')]))).toBeNull();
});
