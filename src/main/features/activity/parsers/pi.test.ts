import {
  COMPRESSOR_PROMPT,
  logOf,
  outlineOf,
  recallOf,
  SESSION_START,
} from '@main/features/activity/testing/logs';
import { expect, test } from 'vitest';
import { parsePiSessionJsonl } from './pi';

const said = (role: string, time: string, content: unknown) => ({
  type: 'message',
  timestamp: time,
  message: { role, content },
});

test('reads a session log, with its times as they were written', () => {
  const log = logOf([
    {
      type: 'session',
      id: 'pi-5',
      cwd: '/home/ada/shop',
      title: 'Shop',
      timestamp: '2025-06-02T09:00:00+02:00',
    },
    said('system', '09:00', SESSION_START),
    said('user', '09:01', recallOf('harbour')),
    said('user', '09:02', `${recallOf('basket-bug')}\nWhy is the basket empty?`),
    said('assistant', '09:03', [
      { type: 'text', text: 'Let me look.' },
      { type: 'toolCall', name: 'bash' },
    ]),
    said('toolResult', '09:04', [{ type: 'text', text: 'commit 1' }]),
    said('assistant', '09:05', [
      { type: 'text', text: 'The cookie has expired.' },
      { type: 'toolCall', name: 'bash' },
    ]),
    { type: 'session_info', name: 'Empty  basket' },
    said('user', '09:06', 'Fix it'),
  ]);
  const detail = parsePiSessionJsonl({
    ...log,
    hookState: {
      capturedSinceCommit: 0,
      commitPolicy: '{"pending_token_threshold":500}',
      recallBlock: recallOf('fixes'),
    },
  });
  expect(outlineOf(detail)).toEqual({
    title: 'Empty basket',
    project: 'shop',
    turns: [
      {
        prompt: 'Why is the basket empty?',
        reply: 'The cookie has expired.',
        recalled: ['basket-bug', 'harbour'],
      },
      { prompt: 'Fix it', reply: '', recalled: ['fixes'] },
    ],
  });
  expect(detail).toMatchObject({
    sessionStart: { fullText: SESSION_START, timestamp: '09:00' },
    summary: { id: 'pi-5', startedAt: '2025-06-02T09:00:00+02:00', updatedAt: '09:06', committed: true },
    turns: [{ execCommandCount: 2 }, { commit: { capturedSinceCommit: 0, pendingTokenThreshold: 500 } }],
  });
  expect(detail?.turns[1]?.commit.captureRecorded).toBeUndefined();
  expect(detail?.rawPreviewLines[0]).toBe('[session] 2025-06-02T09:00:00+02:00 cwd=/home/ada/shop');
});

test('the plug-in state supplies a session start that the log lacks', () => {
  const hookState = { lastSessionStartAt: Date.parse('2025-06-02T09:00:00Z') };
  const detail = parsePiSessionJsonl({ ...logOf([said('user', '', 'Hi')]), hookState });
  expect(detail?.sessionStart).toEqual({
    chars: 0,
    fullText: 'Quorindale SessionStart Hook 已在 pi 启动时载入用户画像与基线上下文。',
    preview: 'Quorindale SessionStart Hook 已载入用户画像与基线上下文',
    timestamp: '2025-06-02T09:00:00.000Z',
  });
});

test('the plug-in’s own run is no session', () => {
  expect(parsePiSessionJsonl(logOf([said('user', '', COMPRESSOR_PROMPT)]))).toBeNull();
});
