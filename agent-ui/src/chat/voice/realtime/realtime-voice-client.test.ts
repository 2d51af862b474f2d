/*
 * Tests the client together with the real call, dialogue and send queue; just the socket, recorder
 * and player are fakes, passed in through the options. `startCall` connects and returns helpers
 * that play the microphone and the service. The call isn't ready until a test sends
 * `session.created`. Fake timers drive the queue's pace and the connection timeout.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { RecorderListeners } from '../audio/realtime-recorder';
import { RealtimeVoiceClient } from './realtime-voice-client';

beforeEach(() => {
  vi.useFakeTimers();
  // The call reads `WebSocket.OPEN`, so the constants must exist although no real socket is made.
  vi.stubGlobal('WebSocket', { CONNECTING: 0, OPEN: 1 });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

async function startCall() {
  // The fake counts as open from the start, but its `onopen` is never called. No `session.create`
  // is sent, which lets `sentBytes` expect nothing but audio.
  const socket = { readyState: 1, bufferedAmount: 0, send: vi.fn(), close: vi.fn() } as unknown as WebSocket;
  const recorder = { start: vi.fn(async (_: RecorderListeners) => {}), stop: vi.fn() };
  const player = {
    prepare: vi.fn(),
    push: vi.fn(),
    stop: vi.fn(),
    setMuted: vi.fn(),
    destroy: vi.fn(),
    hasPendingAudio: () => false,
  };
  const client = new RealtimeVoiceClient(() => ({
    url: 'wss://example.com',
    webSocketFactory: () => socket,
    recorderFactory: () => recorder,
    playerFactory: () => player,
  }));
  await client.connect();
  return {
    client,
    socket,
    recorder,
    player,
    speak: (byte: number) => recorder.start.mock.calls[0]![0].onChunk(Uint8Array.of(byte)),
    receive: (type: string, members = {}) =>
      socket.onmessage!({ data: JSON.stringify({ type, ...members }) } as MessageEvent),
    // One byte per chunk is enough to tell the chunks apart.
    sentBytes: () =>
      vi.mocked(socket.send).mock.calls.map(([json]) => atob(JSON.parse(String(json)).audio).charCodeAt(0)),
  };
}

test('Audio of an interrupted answer is never played, not even after its end', async () => {
  const { client, player, receive } = await startCall();
  receive('session.created');
  receive('response.output_text.delta', { response_id: 'old', delta: 'Well' });
  // Starts a barge-in: "old" is the active response, so its id is now cancelled for good.
  receive('conversation.item.input_audio_transcription.started', { item_id: 'q' });
  receive('response.output_audio.delta', { response_id: 'old', delta: 'late' });
  receive('response.done', { response_id: 'old' });
  receive('response.output_audio.delta', { response_id: 'old', delta: 'later' });
  // These deltas carry no `item_id` and so belong to "q". The empty one must not erase its text.
  for (const delta of ['one', 'one two', ''])
    receive('conversation.item.input_audio_transcription.delta', { delta });
  receive('response.output_audio.delta', { response_id: 'new', delta: 'fresh' });
  expect(player.push.mock.calls).toEqual([['fresh']]);
  expect(client.state.getSnapshot().messages).toMatchObject([
    { text: 'Well', status: 'completed' },
    { id: 'q', text: 'one two' },
  ]);
});

test('A congested socket loses old audio, and a muted microphone sends silence', async () => {
  const { client, socket, speak, receive, sentBytes } = await startCall();
  // Spoken before the session is ready, so 99 must not appear among the sent bytes.
  speak(99);
  receive('session.created');
  // Above the queue's limit of 524,288 bytes, so the first run trims ten chunks to the newest
  // eight, 3 to 10.
  Object.assign(socket, { bufferedAmount: 600_000 });
  for (let chunk = 1; chunk <= 10; chunk += 1) speak(chunk);
  vi.advanceTimersByTime(200);
  Object.assign(socket, { bufferedAmount: 0 });
  client.setMicrophoneMuted(true);
  // Recorded while muted, so 11 arrives as 0.
  speak(11);
  vi.advanceTimersByTime(1000);
  expect(sentBytes()).toEqual([3, 4, 5, 6, 7, 8, 9, 10, 0]);
});

test.each<[string, (call: Awaited<ReturnType<typeof startCall>>) => unknown, object]>([
  ['a timeout', () => vi.advanceTimersByTime(15_000), { code: 'connection_timeout' }],
  [
    'a lost connection',
    ({ socket }) => socket.onclose!({ code: 1006, reason: '' } as CloseEvent),
    { code: '1006', message: '实时语音连接已断开。' },
  ],
  [
    'an error of the service',
    ({ receive }) => receive('error', { error: { message: 'quota' } }),
    { message: 'quota' },
  ],
])('After %s the microphone is closed and late events change nothing', async (_, fail, error) => {
  const call = await startCall();
  fail(call);
  // If the ended call still handled events, this would change the phase to `listening`.
  call.receive('session.created');
  expect(call.client.state.getSnapshot()).toMatchObject({ phase: 'error', error });
  expect(call.recorder.stop).toHaveBeenCalled();
});
