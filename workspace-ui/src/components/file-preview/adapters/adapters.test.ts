/*
 * Checks how the preview adapters admit, recognise and measure files, using small byte arrays
 * built in memory. Adapters are created once and then looked up by extension, name or sniffing,
 * much as a caller would choose one. Sizes are mostly stated in the facts and not backed by real
 * content, which keeps the large cases cheap.
 */
import { MIB } from '@agent-ui/file-viewer/admission/size-limits';
import { ContentResource } from '@agent-ui/file-viewer/readers/content-resource';
import type { AdapterContext } from '@agent-ui/file-viewer/viewer-adapter';
import { expect, test } from 'vitest';
import { readImageDimensions } from '../media/image-dimensions';
import { createPreviewAdapters } from '../viewer-host/preview-adapters';
import { createWordAdapter } from './document-adapters';

/**
 * The cast leaves out the rest of the context; an adapter that reads another field gets undefined.
 */
const context = { locale: 'zh-CN', env: {} } as AdapterContext;
const adapters = createPreviewAdapters({}).map((create) => create(context));
/**
 * Writes one byte per character, so `\x89` stays a single byte where UTF-8 would need two.
 * Characters above 255 would be cut to their low byte.
 */
const bytes = (text: string) => Uint8Array.from(text, (character) => character.charCodeAt(0));

function png(width: number, height: number): Uint8Array {
  // Just enough of a PNG to be measured: the first four signature bytes, then padding up to 24
  // bytes. Width and height sit at offsets 16 and 20, big-endian, which is the default of
  // `setUint32`.
  const head = bytes('\x89PNG'.padEnd(24));
  new DataView(head.buffer).setUint32(16, width);
  new DataView(head.buffer).setUint32(20, height);
  return head;
}

// The PNG rows separate pixels from bytes: 8000 × 5000 is 40 million pixels and is shown at 3 MiB,
// 8000 × 6000 is 48 million and asks first at 1 MiB, and 12,000 × 9000 is 108 million and can only
// be downloaded.
test.each([
  ['a.jsonl', 20, undefined, { mode: 'partial', limit: { bytes: 2 * MIB, records: 10_000 } }],
  ['a.json', 20, undefined, { mode: 'partial', limit: { bytes: 2 * MIB } }],
  ['a.csv', 60, undefined, { mode: 'partial', limit: { bytes: 4 * MIB, records: 10_000 } }],
  ['a.xlsx', 60, undefined, { mode: 'download', reason: 'oversized' }],
  ['a.docx', 41, undefined, { mode: 'confirm', reason: 'oversized' }],
  ['a.svg', 3, undefined, { mode: 'confirm', reason: 'oversized' }],
  ['a.patch', 3, undefined, { mode: 'confirm', reason: 'oversized' }],
  ['a.png', 3, png(8000, 5000), { mode: 'full' }],
  ['a.png', 1, png(8000, 6000), { mode: 'confirm', reason: 'oversized' }],
  ['a.png', 1, png(12_000, 9000), { mode: 'download', reason: 'oversized' }],
])('%s of %i MiB is admitted by its size and its pixels', async (fileName, mib, head, admission) => {
  // `slice(2)` removes `a.`, so the names in the table need a stem of exactly one letter.
  const adapter = adapters.find(({ match }) => match.extensions?.includes(fileName.slice(2)));
  const content = new ContentResource({ kind: 'bytes', bytes: head ?? bytes('x') });
  const facts = {
    env: context.env,
    fileName,
    fileType: adapter?.match.fileTypes?.[0] ?? '',
    size: mib * MIB,
  };
  // If no adapter matched, the optional calls would give undefined and the comparison would fail,
  // so a missing adapter can't pass unnoticed.
  expect(await adapter?.assess?.(content, facts)).toEqual(admission);
});

/**
 * The bytes run 0, 167, 78, 245 and so on. As 167 is odd, every 256 steps cover each byte value
 * once, so the noise holds control bytes and invalid UTF-8 in a fixed, repeatable order.
 */
const NOISE = Uint8Array.from({ length: 4096 }, (_, index) => (index * 167) % 256);

// Decoding the noise to a string and encoding it again turns invalid sequences into U+FFFD, so
// that row is valid UTF-8 and must be caught by other signs. The UTF-16 row has a zero in every
// second byte after its mark, yet must count as text.
test.each([
  ['binary data', 'a.txt', NOISE, 'download'],
  ['binary data that the server decoded', 'a.md', Buffer.from(Buffer.from(NOISE).toString()), 'download'],
  ['a stray NUL', 'a.txt', bytes('one\0two'), 'full'],
  ['terminal colours', 'a.log', bytes('\x1b[31mx\x1b[0m\r\n'.repeat(200)), 'full'],
  ['UTF-16', 'a.txt', Buffer.from(`\uFEFF${'fares '.repeat(200)}`, 'utf16le'), 'full'],
])('a text viewer and %s in %s', async (_, fileName, content, mode) => {
  const adapter = adapters.find(({ match }) => match.extensions?.includes(fileName.slice(2)));
  const facts = { env: context.env, fileName, fileType: 'text', size: content.length };
  const admission = await adapter?.assess?.(new ContentResource({ kind: 'bytes', bytes: content }), facts);
  expect(admission?.mode).toBe(mode);
});

test('a text viewer calls binary data damaged only in a file with the name of a text', async () => {
  const adapter = adapters.find(({ name }) => name === 'text');
  const reasonFor = async (fileName: string) => {
    // The bytes and the file type are the same for both names, so the differing reason can come
    // only from the file name.
    const facts = { env: context.env, fileName, fileType: 'text', size: NOISE.length };
    return adapter?.assess?.(new ContentResource({ kind: 'bytes', bytes: NOISE }), facts);
  };
  expect(await reasonFor('a.txt')).toMatchObject({ reason: 'corrupt-or-unsupported-text' });
  expect(await reasonFor('a.docx')).toMatchObject({ reason: 'unsupported' });
});

// WebP and WAVE share the `RIFF` opening, so the image adapter has to look at the form type at
// byte 8. `find` returns the first match, which makes the order of the adapters count.
test.each([
  [' <!DOCTYPE  HTML>', 'html'],
  ['%PDF-1.7', 'pdf'],
  ['RIFF....WEBP', 'image'],
  ['RIFF....WAVE', undefined],
  ['plain words', undefined],
])('a nameless file that starts with "%s" goes to %s', (head, name) => {
  expect(adapters.find(({ match }) => match.sniff?.(bytes(head), {}))?.name).toBe(name);
});

// 300 is 0x012c: GIF stores it low byte first, JPEG high byte first and after the height. Extended
// WebP stores each side less one in 24 bits, so `2b 01 00` is 299 + 1. Lossless WebP packs 14 bits
// a side: 0x412b has 299 in its low 14 bits and 1 above them, giving 300 by 2.
test.each([
  ['GIF', 'GIF89a\x2c\x01\x02\x00', { width: 300, height: 2 }],
  [
    'JPEG after a Huffman table',
    '\xff\xd8\xff\xc4\x00\x04ab\xff\xc2\x00\x11\x08\x00\x02\x01\x2c.',
    { width: 300, height: 2 },
  ],
  ['extended WebP', 'RIFF....WEBPVP8X........\x2b\x01\x00\x01\x00\x01', { width: 300, height: 65_538 }],
  ['lossless WebP', 'RIFF....WEBPVP8L..../\x2b\x41\x00\x00.....', { width: 300, height: 2 }],
  ['JPEG that is cut off', '\xff\xd8\xff\xe0\x00\x10', undefined],
])('reads the size of a %s', (_, head, size) => expect(readImageDimensions(bytes(head))).toEqual(size));

// Building the adapter succeeds despite the conflicting options; the error comes from `validate`,
// which is passed on its own here and so is called without its adapter as `this`.
test('the Word adapter refuses a default view mode that it does not offer', () => {
  const adapter = createWordAdapter({ supportedViewModes: ['reading'], defaultViewMode: 'layout' })(context);
  expect(adapter.validate).toThrow('(layout) must equal the only "supportedViewModes" value (reading).');
});
