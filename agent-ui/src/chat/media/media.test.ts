/*
 * Checks the helpers for accept patterns, labels, sizes, durations and WAV headers against fixed
 * examples, edge cases included.
 */
import { expect, test } from 'vitest';
import { formatClock, videoDurationLabel } from './durations';
import { formatFileSize } from './file-size';
import { fileTypeLabel } from './file-types';
import { type Accept, matchesAccept } from './matches-accept';
import { isWav, pcmFormatOf, pcmToWavBlob } from './preview/pcm';

test.each<[Accept, string, string, boolean]>([
  ['.jpeg', 'a.JPG', 'image/jpeg', true],
  ['.pdf, image/*', 'a.png', 'image/png', true],
  ['image/*', 'photo.heic', '', true],
  ['image/*', 'a.pdf', 'application/pdf', false],
  [' , ', 'a', '', false],
  [{ type: '.pdf', strict: false }, 'a.png', 'image/png', true],
])('%j accepts %s (%s): %s', (accept, name, type, expected) => {
  expect(matchesAccept({ name, type }, accept)).toBe(expected);
});

test('Types, sizes and durations are labelled', () => {
  const files = [
    { url: 'https://example.com/a.JPG?x=1.png#y' },
    { type: 'application/x-tar' },
    { type: 'a/b', name: 'notes.tex' },
  ];
  expect(files.map(fileTypeLabel)).toEqual(['JPG', 'TAR', 'TEX']);
  // Units stop at PB, so 1024 to the sixth power stays at 1024PB after five divisions.
  expect([-1, 0, 1536, 1024 ** 6].map((size) => formatFileSize(size))).toEqual(['', '0B', '1.5KB', '1024PB']);
  // 59.96 is under a minute, so it takes the decimal form and rounds to 60s instead of becoming
  // 1:00.
  expect([Number.NaN, 12.5, 59.96, 75].map(videoDurationLabel)).toEqual(['', '12.5s', '60s', '1:15']);
  expect(formatClock(3725)).toBe('62:05');
});

test('Raw PCM gets a WAV header with its own format', async () => {
  expect(pcmFormatOf('https://example.com/a.mp3?b.pcm', 'audio/mp3')).toBeUndefined();
  const format = pcmFormatOf('blob:a', 'audio/L16; rate = 24000; channels=2')!;
  const wav = await pcmToWavBlob(new ArrayBuffer(3), format).arrayBuffer();
  expect(isWav(wav)).toBe(true);
  // The numbers follow from 3 bytes of sound: 44 - 8 + 3 = 39 for the file size, and 24,000
  // samples of 2 channels at 2 bytes make 96,000 bytes per second.
  expect([4, 24, 28, 40].map((offset) => new DataView(wav).getUint32(offset, true))).toEqual([
    39, 24_000, 96_000, 3,
  ]);
});
