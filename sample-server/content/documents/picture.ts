/*
 * Encodes PNG images without an image library and uses that to draw a heat map. `png` asks its
 * callback for the colour of each pixel, packs the rows and wraps them in chunks;
 * `boardingsPicture` supplies a callback that turns a position into a day, an hour and a shade.
 */
import { crc32, deflateSync } from 'node:zlib';

export type Colour = [red: number, green: number, blue: number];

/** Builds a PNG from a function that returns each pixel's colour. */
export function png(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  const header = Buffer.alloc(13);
  header.writeUInt32BE(width, 0);
  header.writeUInt32BE(height, 4);
  header.set([8, 2, 0, 0, 0], 8); // 8 bits each of red, green and blue
  // Each row starts with a filter byte, left at 0 for no filter. At width 3 a row takes 10 bytes,
  // so pixel (1, 2) starts at 2 * 10 + 1 + 3 = 24.
  const rows = Buffer.alloc(height * (1 + 3 * width));
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) rows.set(colourAt(x, y), y * (1 + 3 * width) + 1 + 3 * x);
  }
  return Buffer.concat([
    Buffer.from('\x89PNG\r\n\x1a\n', 'latin1'),
    chunk('IHDR', header),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ]);
}

function chunk(type: string, content: Buffer): Buffer {
  // The checksum covers the type and the content, while the length counts the content alone.
  const named = Buffer.concat([Buffer.from(type), content]);
  const length = Buffer.alloc(4);
  length.writeUInt32BE(content.length);
  const sum = Buffer.alloc(4);
  sum.writeUInt32BE(crc32(named));
  return Buffer.concat([length, named, sum]);
}

const CELL = { width: 34, height: 40, gap: 2 };
const HOURS = 18;
const DAYS = 7;
const QUIET: Colour = [238, 240, 244];
const BUSY: Colour = [21, 90, 125];

/** Boardings by weekday and hour: the commuters of five mornings and evenings, and two long weekend days. */
export function boardingsPicture(): Buffer {
  const loadOf = (day: number, hour: number) => {
    const hill = (at: number, spread: number) => Math.exp(-(((hour - at) / spread) ** 2));
    return day < 5 ? 0.95 * hill(2, 1.6) + hill(12, 2.2) + 0.15 : 0.85 * hill(8, 4.5) + 0.05;
  };
  return png(HOURS * CELL.width + CELL.gap, DAYS * CELL.height + CELL.gap, (x, y) => {
    if (x % CELL.width < CELL.gap || y % CELL.height < CELL.gap) return [255, 255, 255];
    // Weekday peaks exceed 1, about 1.10 at hour 2, and without the cap the shade would overshoot
    // `BUSY`.
    const load = Math.min(1, loadOf(Math.floor(y / CELL.height), Math.floor(x / CELL.width)));
    return QUIET.map((quiet, part) => Math.round(quiet + (BUSY[part]! - quiet) * load)) as Colour;
  });
}
