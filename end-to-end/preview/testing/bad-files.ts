/*
 * Builds, in memory, files that are cut short, empty, wrongly named, too large or far larger once
 * unpacked, for tests of how a preview fails. Most start from a valid sample document, which is
 * then cut or has a few header fields rewritten.
 */
import { constants, deflateRawSync } from 'node:zlib';
import { zipSync } from 'fflate';
import { pdfDocument } from '../../../sample-server/content/documents/pdf';
import { png } from '../../../sample-server/content/documents/picture';
import { slideShow } from '../../../sample-server/content/documents/slides';
import { wordDocument } from '../../../sample-server/content/documents/word';
import { workbook } from '../../../sample-server/content/documents/workbook';

const BLOCKS = [{ kind: 'heading', level: 1, text: 'Fares' } as const];
const PICTURE = png(8, 8, () => [0, 90, 120]);
const COMPOUND_FILE = Buffer.concat([Buffer.from('d0cf11e0a1b11ae1', 'hex'), Buffer.alloc(504)]);

const firstHalf = (bytes: Uint8Array) => bytes.subarray(0, bytes.length / 2);

/** Files that no viewer can show, by their names. */
export const BAD_FILES: Record<string, Uint8Array> = {
  'cut.pdf': pdfDocument('Fares', BLOCKS).subarray(0, 200),
  'cut.docx': firstHalf(wordDocument(BLOCKS, [], '')),
  'cut.pptx': firstHalf(slideShow(BLOCKS, [])),
  'cut.xlsx': firstHalf(workbook([{ name: 'Fares', columns: [10], rows: [[1]] }])),
  'cut.png': PICTURE.subarray(0, 20),
  'empty.pdf': new Uint8Array(),
  'empty.xlsx': new Uint8Array(),
  'encrypted.docx': COMPOUND_FILE,
  'encrypted.pptx': COMPOUND_FILE,
  'encrypted.xlsx': COMPOUND_FILE,
  'renamed.docx': PICTURE,
  'renamed.mp4': PICTURE,
  'renamed.mp3': PICTURE,
  'renamed.pdf': PICTURE,
  'renamed.txt': PICTURE,
  'oversized.html': Buffer.alloc(13 * 1024 * 1024, 'x'),
  'bomb.docx': wordBomb(),
  'bomb.svg': svgBomb(),
  'billion-pixels.png': withSize(PICTURE, 40_000, 25_000),
};

/** A Word file whose text declares 4 KB and unpacks to 2 GB. */
function wordBomb(): Uint8Array {
  // A full flush ends the piece on a whole byte and without the mark of a last block, so copies
  // can be joined into one stream. 2,048 pieces of 1 MB unpack to 2 GB.
  const megabyte = deflateRawSync(Buffer.alloc(1024 * 1024, ' '), { finishFlush: constants.Z_FULL_FLUSH });
  // The empty piece at the end supplies the last block, without which the stream would be
  // incomplete.
  const stream = Buffer.concat([...Array<Buffer>(2048).fill(megabyte), deflateRawSync('')]);
  const entries = { 'word/document.xml': stream, '[Content_Types].xml': Buffer.from('<Types/>') };
  const archive = Buffer.from(zipSync(entries, { level: 0 }));
  // The stream was stored as it is. Both headers of its entry now call it deflated and small.
  const centralDirectory = archive.readUInt32LE(archive.length - 6);
  // The Word text is the first entry, so its local header starts at 0 and its central one where
  // the directory starts. The method is at offset 8 in the former and 10 in the latter, and the
  // unpacked size follows 14 bytes later in both.
  for (const method of [8, centralDirectory + 10]) {
    archive.writeUInt16LE(8, method);
    archive.writeUInt32LE(4096, method + 14);
  }
  return archive;
}

/** Twelve groups, each of which draws the one before ten times. */
function svgBomb(): Uint8Array {
  // Group 1 draws the rectangle ten times, group 2 a hundred times, and group 12 comes to 10^12.
  const groups = Array.from(
    { length: 12 },
    (_, level) => `<g id="g${level + 1}">${`<use href="#g${level}"/>`.repeat(10)}</g>`,
  );
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg"><defs><rect id="g0"/>${groups.join('')}</defs><use href="#g12"/></svg>`,
  );
}

function withSize(picture: Buffer, width: number, height: number): Buffer {
  // Other entries use the same picture, so the size is written into a copy. A PNG keeps its width
  // at byte 16 and its height at byte 20.
  const copy = Buffer.from(picture);
  copy.writeUInt32BE(width, 16);
  copy.writeUInt32BE(height, 20);
  return copy;
}
