/*
 * Packs requests and audio into binary frames for the speech service and unpacks its answers. An
 * outgoing frame has a 4-byte header, a signed sequence number, the payload size and the gzipped
 * payload, with big-endian numbers. Decoding reads the header bits to find the payload, unpacks it
 * if needed and reduces it to a code, a text and a last mark.
 */
import { fieldsOf } from '@shared/untyped-input';

type Bytes = Uint8Array<ArrayBuffer>;

export interface SpeechFrame {
  /** Anything but zero is an error. */
  code: number;
  isLastPackage: boolean;
  /** The whole text recognised so far. */
  text: string;
  errorMessage?: string;
}

const HAS_SEQUENCE = 1;
const IS_LAST = 2;
const RESULT_TYPE = 9;
const ERROR_TYPE = 15;

// The bytes are: version and header size, message type and flags, serialisation and compression, reserved.
const REQUEST_HEADER = [0x11, 0x11, 0x11, 0];
const AUDIO_HEADER = [0x11, 0x21, 0x01, 0];
/**
 * The low half of the second byte is 3, which is HAS_SEQUENCE and IS_LAST together; ordinary audio
 * has 1.
 */
const LAST_AUDIO_HEADER = [0x11, 0x23, 0x01, 0];

export function encodeRequestFrame(
  sequence: number,
  rate: number,
  language: string | undefined,
): Promise<Bytes> {
  const request = {
    user: { uid: 'agentic-design-demo' },
    audio: { format: 'pcm', codec: 'raw', rate, bits: 16, channel: 1, language },
    request: {
      model_name: 'dictation',
      enable_itn: true,
      enable_punc: true,
      enable_ddc: true,
      show_utterances: true,
      enable_nonstream: false,
    },
  };
  return encodeFrame(REQUEST_HEADER, sequence, new TextEncoder().encode(JSON.stringify(request)));
}

export function encodeAudioFrame(sequence: number, pcm: Bytes, isLast: boolean): Promise<Bytes> {
  // The last packet is marked twice, by its header and by its negated number: 7 is sent as -7.
  return isLast ? encodeFrame(LAST_AUDIO_HEADER, -sequence, pcm) : encodeFrame(AUDIO_HEADER, sequence, pcm);
}

export async function decodeSpeechFrame(data: ArrayBuffer): Promise<SpeechFrame> {
  // Too short for the header bytes read below, so it yields an empty result rather than an
  // exception.
  if (data.byteLength < 4) return { code: 0, isLastPackage: false, text: '' };
  const view = new DataView(data);
  const type = view.getUint8(1) >> 4;
  const flags = view.getUint8(1) & 0x0f;
  const isGzip = (view.getUint8(2) & 0x0f) === 1;
  const isJson = view.getUint8(2) >> 4 === 1;

  // The low half of the first byte counts 4-byte words. A result starting with 0x12 0x93 has 8
  // header bytes and a 4-byte sequence number, and the size below moves its payload to byte 16.
  let offset = (view.getUint8(0) & 0x0f) * 4 + (flags & HAS_SEQUENCE ? 4 : 0);
  const code = type === ERROR_TYPE ? view.getInt32(offset) : 0;
  // The error code and the payload size come before the payload.
  if (type === ERROR_TYPE) offset += 8;
  if (type === RESULT_TYPE) offset += 4;

  const raw = new Uint8Array(data.slice(offset));
  // Empty input is not a valid gzip stream and would make the decompression reject.
  const bytes = isGzip && raw.length ? await transform(raw, new DecompressionStream('gzip')) : raw;
  const { result, message, msg, error } = fieldsOf(isJson ? parsePayload(bytes) : undefined);
  const { text } = fieldsOf(result);
  return {
    code,
    isLastPackage: (flags & IS_LAST) !== 0,
    text: typeof text === 'string' ? text.trim() : '',
    errorMessage: [message, msg, error].find(
      (field): field is string => typeof field === 'string' && field.trim() !== '',
    ),
  };
}

async function encodeFrame(header: number[], sequence: number, payload: Bytes): Promise<Bytes> {
  const packed = await transform(payload, new CompressionStream('gzip'));
  // The 12 bytes are the header, the sequence number and the size, at offsets 0, 4 and 8.
  const frame = new Uint8Array(12 + packed.length);
  const view = new DataView(frame.buffer);
  frame.set(header);
  view.setInt32(4, sequence);
  view.setUint32(8, packed.length);
  frame.set(packed, 12);
  return frame;
}

async function transform(bytes: Bytes, stream: CompressionStream | DecompressionStream): Promise<Bytes> {
  return new Uint8Array(await new Response(new Blob([bytes]).stream().pipeThrough(stream)).arrayBuffer());
}

function parsePayload(bytes: Bytes): unknown {
  const text = new TextDecoder().decode(bytes);
  try {
    return JSON.parse(text);
  } catch {
    // Plain text takes the shape of a JSON error, so a refusal such as "denied" still reaches the
    // error message.
    return { message: text };
  }
}
