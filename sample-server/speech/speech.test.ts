/*
 * Drives both speech services through real sockets, as a client would. One server on a free port
 * serves all tests and is closed at the end.
 */
import { once } from 'node:events';
import { gunzipSync, gzipSync } from 'node:zlib';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { WebSocket } from 'ws';
import type { Origin } from '../http/serve';
import { DICTATION_PATH, serveSpeech, VOICE_PATH } from './serve-speech';

let speech: Origin;
beforeAll(async () => {
  speech = await serveSpeech();
});
afterAll(() => speech.close());

test('Dictation answers each packet, and the last with the whole sentence', async () => {
  const socket = new WebSocket(`${speech.address}${DICTATION_PATH}?api_key=k`);
  const answers: { sequence: number; last: boolean; text: string }[] = [];
  // Reads the server's frame: flags in byte 1, the sequence number at 4, and the packed JSON from
  // 12 on.
  socket.on('message', (data: Buffer) => {
    const { result } = JSON.parse(gunzipSync(data.subarray(12)).toString());
    answers.push({ sequence: data.readInt32BE(4), last: (data[1]! & 2) !== 0, text: result.text });
  });
  await once(socket, 'open');
  // Builds a client packet with a 12-byte head. The upper half of the type byte tells the settings
  // from audio, and the lower half holds the flags: in 0x23, bit 2 marks the last packet.
  const frame = (type: number, sequence: number, payload: string | Buffer) => {
    const packed = gzipSync(payload);
    const head = Buffer.from([0x11, type, type === 0x11 ? 0x11 : 0x01, 0, 0, 0, 0, 0, 0, 0, 0, 0]);
    head.writeInt32BE(sequence, 4);
    head.writeUInt32BE(packed.length, 8);
    socket.send(Buffer.concat([head, packed]));
  };
  frame(0x11, 1, '{"audio":{}}');
  frame(0x21, 2, Buffer.alloc(6400));
  frame(0x23, -3, '');
  // The server closes after its last answer, so all answers have arrived by then.
  await once(socket, 'close');
  expect(answers.map(({ sequence, last }) => [sequence, last])).toEqual([
    [1, false],
    [2, false],
    [-3, true],
  ]);
  // Each packet after the first reveals two more characters, so the second answer is a beginning
  // of the sentence.
  expect(answers[2]!.text.startsWith(answers[1]!.text)).toBe(true);
});

test('A voice call hears a question and answers it in text and sound', async () => {
  const socket = new WebSocket(speech.address + VOICE_PATH);
  const types: string[] = [];
  const done = new Promise<void>((resolve) => {
    socket.on('message', (data) => {
      types.push(JSON.parse(data.toString()).type);
      if (types.at(-1) === 'response.done') resolve();
    });
  });
  await once(socket, 'open');
  socket.send(JSON.stringify({ type: 'session.create', session: { id: 's' } }));
  // The chunks act as the clock: 30 complete the question and reset the count, and 40 more
  // complete the answer, which makes exactly 70. Empty audio holds no voice, so nothing interrupts
  // the answer.
  for (let chunk = 0; chunk < 70; chunk += 1) {
    socket.send(JSON.stringify({ type: 'input_audio_buffer.append', audio: '' }));
  }
  await done;
  // Nothing is sent during the first 29 chunks, so the transcription directly follows the creation
  // of the session.
  expect([types[0], types[1]]).toEqual([
    'session.created',
    'conversation.item.input_audio_transcription.started',
  ]);
  expect(types).toContain('response.output_audio.delta');
  socket.close();
});
