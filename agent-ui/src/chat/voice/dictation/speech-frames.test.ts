/*
 * Checks the binary frames in both directions: an encoded audio packet is taken apart with Node's
 * own zlib, and handmade frames go through the decoder.
 */
import { gunzipSync, gzipSync } from 'node:zlib';
import { expect, test } from 'vitest';
import { floatToPcm16, resampleLinear } from '../audio/samples';
import { decodeSpeechFrame, encodeAudioFrame } from './speech-frames';

test('The last packet carries its negated number and 16-bit samples', async () => {
  // Halving the rate keeps 1.5, -1 and 0.5; the first is clipped to the 16-bit maximum.
  const pcm = floatToPcm16(resampleLinear(Float32Array.of(1.5, 0, -1, 0, 0.5, 0), 32_000, 16_000));
  const frame = Buffer.from(await encodeAudioFrame(7, pcm, true));
  expect([frame.toString('hex', 0, 4), frame.readInt32BE(4), frame.readUInt32BE(8)]).toEqual([
    '11230100',
    -7,
    frame.length - 12,
  ]);
  expect([...new Int16Array(Uint8Array.from(gunzipSync(frame.subarray(12))).buffer)]).toEqual([
    32767, -32768, 16383,
  ]);
});

test.each([
  ['a truncated frame', '11', '', { code: 0, text: '' }],
  [
    'a last result with a long header',
    '12931100 00000000 00000002 00000000',
    gzipSync('{"result":{"text":" 你好 "}}'),
    { text: '你好', isLastPackage: true },
  ],
  [
    'an error',
    '11f01000 00000007 00000000',
    '{"message":" ","msg":"quota"}',
    { code: 7, errorMessage: 'quota' },
  ],
  ['an error that is not JSON', '11f01000 00000007 00000000', 'denied', { code: 7, errorMessage: 'denied' }],
])('Decodes %s', async (_, header, payload, expected) => {
  // The copy owns a buffer of exactly these bytes, whereas the memory behind a Node Buffer can be
  // larger and start elsewhere.
  const bytes = Uint8Array.from([...Buffer.from(header.replaceAll(' ', ''), 'hex'), ...Buffer.from(payload)]);
  expect(await decodeSpeechFrame(bytes.buffer)).toMatchObject(expected);
});
