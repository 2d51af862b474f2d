import { randomUUID } from 'node:crypto';
import { type Fields, fieldsOf } from '@shared/untyped-input';
import type { WebSocket } from 'ws';

const HEARD = '明天第一班船几点？';
const ANSWER = '第一班船早上六点四十五分从一号码头出发。';
/** Sound that comes in before the caller is taken to have finished: three seconds of 100 ms each. */
const CHUNKS_PER_QUESTION = 30;
const OUTPUT_RATE = 24_000;
const TONE_SECONDS = 0.6;
const TONE_HERTZ = 440;

/** Takes turns with the caller: a question is heard after a while, and answered with text and a tone. */
export function holdCall(socket: WebSocket): (data: Buffer) => void {
  let chunks = 0;
  let greeting = '';
  const send = (type: string, members: object = {}) => socket.send(JSON.stringify({ type, ...members }));

  const speak = (text: string) => {
    const response_id = randomUUID();
    send('response.output_text.delta', { response_id, delta: text });
    send('response.output_audio.started', { response_id });
    send('response.output_audio.delta', { response_id, delta: tone().toString('base64') });
    send('response.output_text.done', { response_id, text });
    send('response.output_audio.done', { response_id });
    send('response.done', { response_id });
  };
  const hear = () => {
    const item_id = randomUUID();
    const event = 'conversation.item.input_audio_transcription';
    send(`${event}.started`, { item_id });
    send(`${event}.delta`, { item_id, delta: HEARD.slice(0, 4) });
    send(`${event}.completed`, { item_id, transcript: HEARD });
    speak(ANSWER);
  };

  const handlers: Record<string, (event: Fields) => void> = {
    'session.create': ({ session }) => send('session.created', { session: { id: fieldsOf(session).id } }),
    'speech_text_buffer.append': ({ text }) => {
      greeting = String(text);
    },
    'speech_text_buffer.commit': () => speak(greeting),
    'input_audio_buffer.append': () => {
      chunks += 1;
      if (chunks % CHUNKS_PER_QUESTION === 0) hear();
    },
    'session.close': () => send('session.closed'),
  };
  return (data) => {
    const event = fieldsOf(JSON.parse(data.toString()));
    handlers[String(event.type)]?.(event);
  };
}

/** 32-bit float samples. */
function tone(): Buffer {
  const samples = Float32Array.from(
    { length: OUTPUT_RATE * TONE_SECONDS },
    (_, index) => 0.2 * Math.sin((2 * Math.PI * TONE_HERTZ * index) / OUTPUT_RATE),
  );
  return Buffer.from(samples.buffer);
}
