/*
 * Builds the viewer's sample files in memory. Text is encoded to bytes by a shared helper, while
 * the tone is put together as a WAV file object. Annotations are anchored in the way their file
 * type needs: by start and end numbers, by a path with text offsets, or by regions of a picture.
 */
import type { ViewerSource } from '@agent-ui/file-viewer/viewer-source';
import { type ExampleFile, textSource } from './viewer-example';

/**
 * Each entry ends with a newline and the join adds another, which leaves a blank line between
 * functions. The first route costs 4.5 per passenger, so `fare1(2)` in the sample would return
 * `9.00 EUR`.
 */
const CODE = Array.from(
  { length: 300 },
  (_, index) => `/** Returns the fare for route ${index + 1}. 票价 */
export function fare${index + 1}(passengers: number, returning = false): string {
  const total = passengers * ${index + 4}.5 * (returning ? 2 : 1);
  return total.toFixed(2) + ' EUR';
}
`,
).join('\n');

/**
 * The minute wraps at 60 while the ferry number runs on: index 60 gives `08:0 ferry 60 left pier
 * 0`.
 */
const LOG = Array.from(
  { length: 200 },
  (_, index) => `08:${index % 60} ferry ${index} left pier ${index % 4}`,
).join('\n');

const MARKDOWN = `# Harbour guide

The first ferry leaves at **06:10**, and the last ferry returns at midnight.

| Pier | Route |
|---|---|
| 1 | Rook Island |
| 2 | 北岛 |

\`\`\`ts
const fare = 4.5;
\`\`\`
`;

/**
 * Mixes nested lists, booleans and nulls. The note contains a line break and is longer than the 60
 * characters that the gallery page sets for string previews. The routes are used again, one per
 * line, for the JSONL sample.
 */
const TIMETABLE = {
  name: 'Summer timetable',
  note: 'Ferries run in all weathers.\nIn a storm the harbour master decides at 05:30 whether the outer piers open, and posts it at the gate.',
  routes: [1, 2, 3].map((pier) => ({ pier, open: pier !== 2, stops: [{ name: 'Rook Island', wait: null }] })),
};

/**
 * The tall empty block separates the in-page link from its target, so that following the link has
 * to scroll.
 */
const PAGE = `<h1>Harbour guide</h1>
<p>The first ferry leaves at 06:10. <a href="#fares">Fares</a> · <a href="https://example.com/">Elsewhere</a></p>
<div style="height: 150vh"></div>
<h2 id="fares">Fares</h2>`;

const PICTURE = `<svg xmlns="http://www.w3.org/2000/svg" width="640" height="400">
<rect width="640" height="400" fill="#cfe3f5"/><circle cx="500" cy="100" r="48" fill="#ffd479"/>
<rect y="270" width="640" height="130" fill="#4b7fb5"/><path d="M150 260h200l-30 40H180z" fill="#fff"/></svg>`;

/**
 * Offsets count from the start of the first paragraph, and the end is exclusive: in `The first
 * ferry leaves`, 4 to 15 covers `first ferry`. The Markdown and HTML samples can share this anchor
 * because their first paragraphs begin with the same words.
 */
const firstFerry = {
  xpath: './p[1]',
  startOffset: 4,
  endOffset: 15,
  contextBefore: 'The ',
  contextAfter: ' leaves',
};
/**
 * Coordinates are fractions of the picture's size. On the 640 by 400 drawing, the rectangle runs
 * from about 435 to 563 across and from 40 to 160 down, which encloses the circle at (500, 100).
 */
const sunAndBoat = [
  { kind: 'rect', x: 0.68, y: 0.1, width: 0.2, height: 0.3 },
  {
    kind: 'polygon',
    points: [
      [0.2, 0.62],
      [0.58, 0.62],
      [0.52, 0.79],
      [0.26, 0.79],
    ],
  },
];

/**
 * `toneSource` can be called before its place in the file because function declarations are
 * hoisted; a const arrow function would throw while this list is built.
 */
export const TEXT_AND_MEDIA_FILES: ExampleFile[] = [
  {
    source: textSource('fares.ts', CODE),
    annotations: [{ id: 'a', fileType: 'code', anchor: { start: 4, end: 20 } }],
  },
  {
    source: textSource('ferries.log', LOG),
    annotations: [{ id: 'a', fileType: 'text', anchor: { start: 5, end: 12 }, color: '#0a0' }],
  },
  {
    source: textSource('guide.md', MARKDOWN),
    annotations: [{ id: 'a', fileType: 'markdown', viewMode: 'preview', anchor: firstFerry }],
  },
  { source: textSource('timetable.json', JSON.stringify(TIMETABLE, null, 2)) },
  { source: textSource('routes.jsonl', TIMETABLE.routes.map((route) => JSON.stringify(route)).join('\n')) },
  {
    source: textSource('guide.html', PAGE),
    annotations: [{ id: 'a', fileType: 'html', viewMode: 'preview', anchor: firstFerry }],
  },
  {
    source: textSource('harbour.svg', PICTURE),
    annotations: [{ id: 'a', fileType: 'image', anchor: { regions: sunAndBoat } }],
  },
  { source: toneSource('horn.wav', 10) },
  { source: textSource('archive.bin', '\0\0\0') },
];

/** A quiet tone as an 8-bit mono WAV file. */
function toneSource(name: string, seconds: number): ViewerSource {
  const rate = 8000;
  // In 8-bit WAV data silence is 128, so a swing of 8 stays between 120 and 136. One wave takes 2π
  // × 6, or about 38 samples, which is roughly 212 Hz at this rate.
  const samples = Uint8Array.from({ length: rate * seconds }, (_, index) => 128 + 8 * Math.sin(index / 6));
  const long = (...values: number[]) => Uint32Array.from(values);
  const short = (...values: number[]) => Uint16Array.from(values);
  // Chunk names have four characters, hence the space in `fmt `. The fields say PCM, one channel,
  // the sample rate, the byte rate, one byte per frame and 8 bits. The two rates are equal because
  // a sample is one byte.
  const format = ['fmt ', long(16), short(1, 1), long(rate, rate), short(1, 8)];
  // The first size leaves out `RIFF` and itself: 4 bytes for `WAVE`, 24 for the format chunk and 8
  // for the data chunk's header make 36. Ten seconds hold 80,000 samples, so the field is 80,036.
  const parts = ['RIFF', long(36 + samples.length), 'WAVE', ...format, 'data', long(samples.length), samples];
  return { kind: 'file', file: new File(parts, name, { type: 'audio/wav' }) };
}
