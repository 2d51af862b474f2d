/*
 * Translates between the call and the service's JSON protocol. On the way out it builds the
 * session request and opens the socket; on the way in it checks that a message is an event with a
 * string type. `serviceError` and `describeError` turn reported and thrown errors into the one
 * shape that the snapshot holds.
 */
import { fieldsOf } from '@shared/untyped-input';
import { textOrEmpty } from '@ui-base/records/plain-object';
import { isPermissionError } from '../audio/realtime-recorder';
import type { RealtimeEvent, RealtimeVoiceError, RealtimeVoiceOptions } from './realtime-types';

export const INPUT_SAMPLE_RATE = 16_000;
export const OUTPUT_SAMPLE_RATE = 24_000;

export const createEventId = (prefix: string): string => `${prefix}_${crypto.randomUUID()}`;

export function sessionRequest({
  model,
  voice,
  language = 'zh',
  instructions = "You are a concise, warm voice assistant. Reply naturally in the user's language.",
  inputSampleRate = INPUT_SAMPLE_RATE,
  outputSampleRate = OUTPUT_SAMPLE_RATE,
  extension = { asr: {}, tts: {}, dialog: {}, s2s: {}, extra: {} },
}: RealtimeVoiceOptions) {
  // An undefined `voice`, like an undefined `model` below, disappears in `JSON.stringify`, so the
  // service doesn't see the key.
  const audio = {
    input: { format: { rate: inputSampleRate, type: 'pcm' }, transcription: { language } },
    output: { format: { rate: outputSampleRate, type: 'pcm' }, speed: 0, loudness: 0, voice },
  };
  return {
    session: {
      id: createEventId('dialog'),
      model,
      instructions,
      output_modalities: ['text', 'audio'],
      audio,
    },
    extension,
  };
}

export const CONNECTION_FAILED = '实时语音连接失败，请检查 Sonnhal 地址与 API Key。';

export function openSocket(
  address: string | undefined,
  factory: RealtimeVoiceOptions['webSocketFactory'],
): WebSocket {
  const url = address?.trim();
  // Thrown outside the `try`, or its message would be replaced by the general one.
  if (!url) throw new Error('Realtime WebSocket URL is required.');
  try {
    // A relative address is resolved against the page. Only the leading `http` is replaced, so
    // `https` becomes `wss`.
    const absolute = /^wss?:/i.test(url) ? url : new URL(url, location.href).href.replace(/^http/, 'ws');
    return factory ? factory(absolute) : new WebSocket(absolute);
  } catch {
    // The browser's error quotes the address, which may hold a key.
    throw new Error(CONNECTION_FAILED);
  }
}

/** The socket's `binaryType` must be "arraybuffer", so that events are read in the order they came. */
export function parseRealtimeEvent(data: unknown): RealtimeEvent {
  const json = data instanceof ArrayBuffer ? new TextDecoder().decode(data) : data;
  if (typeof json !== 'string') throw new Error('Unsupported realtime WebSocket message payload.');
  const event = fieldsOf(JSON.parse(json));
  if (typeof event.type !== 'string') throw new Error('Realtime event is missing a string type field.');
  // `type` is repeated because the check above narrows this property, not the type of `event`.
  return { ...event, type: event.type };
}

export function serviceError({ error }: RealtimeEvent, fallback: string): RealtimeVoiceError {
  const { code, message } = fieldsOf(error);
  // A numeric code such as 429 becomes "429"; a missing code or 0 becomes undefined.
  return { code: code ? String(code) : undefined, message: textOrEmpty(message) || fallback };
}

export function describeError(error: unknown, fallback = '实时语音初始化失败。'): RealtimeVoiceError {
  if (isPermissionError(error)) return { message: '未获得麦克风权限，请在浏览器设置中允许访问。' };
  // A thrown value that isn't an `Error`, or one with an empty message, gets the fallback.
  return { message: (error instanceof Error && error.message) || fallback };
}
