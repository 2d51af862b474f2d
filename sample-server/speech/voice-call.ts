import { randomUUID } from 'node:crypto';
import { type Fields, fieldsOf } from '@shared/untyped-input';
import type { WebSocket } from 'ws';

const HEARD = '明天第一班船几点？';
const ANSWER = '第一班船早上六点四十五分从一号码头出发。';
const TRANSCRIPTION = 'conversation.item.input_audio_transcription';
/** The caller's chunks of 100 ms are the call's clock: a question takes three seconds, an answer four. */
const CHUNKS_PER_QUESTION = 30;
const CHUNKS_PER_ANSWER = 40;
/** A 16-bit sample above this counts as the caller's voice. */
const VOICE_AMPLITUDE = 3000;
const OUTPUT_RATE = 24_000;
const TONE_HERTZ = 440;

/**
 * Takes turns with the caller: a question is heard after a while, and answered with text and a tone.
 * A sound in mid-answer starts the next question. As with a real service, some audio follows a cancel.
 */
export function holdCall(socket: WebSocket): (data: Buffer) => void {
  let chunks = 0;
  let greeting = '';
  let answer: { response_id: string; text: string } | undefined;
  let questionId: string | undefined;
  const send = (type: string, members: object = {}) => socket.send(JSON.stringify({ type, ...members }));
  const play = (seconds: number) =>
    send('response.output_audio.delta', { response_id: answer?.response_id, delta: tone(seconds) });

  const startAnswer = (text: string) => {
    const response_id = randomUUID();
    answer = { response_id, text };
    chunks = 0;
    send('response.output_text.delta', { response_id, delta: text });
    send('response.output_audio.started', { response_id });
    // A head start keeps the tone free of gaps.
    play(0.5);
  };
  const endAnswer = () => {
    const response_id = answer?.response_id;
    send('response.output_text.done', answer);
    send('response.output_audio.done', { response_id });
    send('response.done', { response_id });
    answer = undefined;
    chunks = 0;
  };
  const startQuestion = () => {
    questionId = randomUUID();
    send(`${TRANSCRIPTION}.started`, { item_id: questionId });
    send(`${TRANSCRIPTION}.delta`, { item_id: questionId, delta: HEARD.slice(0, 4) });
  };
  const endQuestion = () => {
    send(`${TRANSCRIPTION}.completed`, { item_id: questionId, transcript: HEARD });
    questionId = undefined;
    startAnswer(ANSWER);
  };

  const handlers: Record<string, (event: Fields) => void> = {
    'session.create': ({ session }) => send('session.created', { session: { id: fieldsOf(session).id } }),
    'speech_text_buffer.append': ({ text }) => {
      greeting = String(text);
    },
    'speech_text_buffer.commit': () => startAnswer(greeting),
    'input_audio_buffer.append': ({ audio }) => {
      chunks += 1;
      const isQuestionOver = !answer && chunks >= CHUNKS_PER_QUESTION;
      if (!questionId && (isQuestionOver || (answer && holdsVoice(String(audio))))) startQuestion();
      if (isQuestionOver) endQuestion();
      else if (answer && chunks < CHUNKS_PER_ANSWER) play(0.1);
      else if (answer) endAnswer();
    },
    'response.cancel': () => {
      if (!answer) return;
      play(0.5);
      endAnswer();
    },
    'session.close': () => send('session.closed'),
  };
  return (data) => {
    const event = fieldsOf(JSON.parse(data.toString()));
    handlers[String(event.type)]?.(event);
  };
}

function holdsVoice(base64: string): boolean {
  const samples = new Int16Array(Uint8Array.from(Buffer.from(base64, 'base64')).buffer);
  return samples.some((sample) => Math.abs(sample) > VOICE_AMPLITUDE);
}

/** Returns 32-bit float samples in base64. */
function tone(seconds: number): string {
  const samples = Float32Array.from(
    { length: OUTPUT_RATE * seconds },
    (_, index) => 0.2 * Math.sin((2 * Math.PI * TONE_HERTZ * index) / OUTPUT_RATE),
  );
  return Buffer.from(samples.buffer).toString('base64');
}
